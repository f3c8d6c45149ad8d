// The times of a row while it is edited: start, end and duration in minutes. 24:00 is the end of the day.
import { dayOf, minutesBetween, minutesOf, momentAt } from '#base/dates.ts';

export interface Times {
  readonly day: number;
  readonly start: number | null;
  readonly end: number | null;
  readonly duration: number | null;
  /** Whether the row has only a duration. */
  readonly untimed: boolean;
  /** Whether the three are independent. Otherwise one follows from the other two. */
  readonly free: boolean;
}

const DAY = 24 * 60;

const withDurationBetween = (times: Times): Times => {
  const { day, start, end, free } = times;
  return free || start === null || end === null ? times : { ...times, duration: Math.max(0, minutesBetween(day, start, end)) };
};

export const withStart = (times: Times, start: number): Times => withDurationBetween({ ...times, start });

/** An end at 0:00 means the end of the day. */
export const withEnd = (times: Times, end: number): Times => withDurationBetween({ ...times, end: end || DAY });

/** Sets the duration, and with it the end. A duration that is longer than the rest of the day is cut. Without one it is again that between start and end. */
export function withDuration(times: Times, duration: number | null): Times {
  const { day, start, free } = times;
  if (free || start === null || duration === null) return withDurationBetween({ ...times, duration });
  const possible = Math.min(duration, minutesBetween(day, start, DAY));
  return { ...times, duration: possible, end: timeOn(day, momentAt(day, start) + possible * 60_000) };
}

/** Takes the times of day away, or gives them back with a start. */
export function withUntimed(times: Times, untimed: boolean, start: number): Times {
  if (untimed) return { ...times, untimed, start: 0, end: null, duration: null };
  const starting = { ...times, untimed, start, end: null };
  return times.duration ? withDuration(starting, times.duration) : starting;
}

/** Whether the row starts with this save and runs on. */
export const starts = ({ untimed, end }: Times): boolean => !untimed && end === null;

/** Whether the times can be saved. */
export function areValid({ start, end, duration, untimed, free }: Times): boolean {
  if (untimed) return Boolean(duration);
  if (start === null) return false;
  if (end === null) return !free;
  return end > start && !(free && duration === null);
}

/** The time of a moment on a day that may have ended since. */
export const timeOn = (day: number, moment: number): number => (dayOf(moment) > dayOf(day) ? DAY : minutesOf(moment));

/** The end of a running row that is closed because another one starts. It lasts at least a minute. */
export function closingTime(start: number, next: number | null, now: number): number {
  const end = next !== null && next >= start ? next : now;
  return Math.max(end, start + 1);
}
