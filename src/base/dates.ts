// Days and times of day. A day is stored as its local midnight in milliseconds, a time as its minutes since midnight.
import { text } from './texts.ts';

const two = (part: number): string => String(part).padStart(2, '0');

/** 25/12/2026, or with another separator. */
export function dateText(time: number, between = '/'): string {
  const date = new Date(time);
  return [two(date.getDate()), two(date.getMonth() + 1), date.getFullYear()].join(between);
}

/** 25/12/26 */
export const shortDate = (time: number): string => dateText(time).replace(/\d\d(?=\d\d$)/, '');

/** 08:05 */
export const timeText = (minutes: number): string => `${two(Math.floor(minutes / 60))}:${two(minutes % 60)}`;

/** The time of day of a moment, in minutes since midnight. */
export const minutesOf = (time: number): number => new Date(time).getHours() * 60 + new Date(time).getMinutes();

/** 25/12/2026 08:05 */
export const longMoment = (time: number): string => `${dateText(time)} ${timeText(minutesOf(time))}`;

/** 25/12/2026 8:05 */
export const momentText = (time: number): string => `${dateText(time)} ${new Date(time).getHours()}:${two(new Date(time).getMinutes())}`;

/** 25/12/26 8:05 */
export const shortMoment = (time: number): string => momentText(time).replace(/\d\d(?=\d\d )/, '');

export const dayOf = (time: number): number => new Date(time).setHours(0, 0, 0, 0);
/** The last moment of the day of a time. */
export const lastMomentOf = (time: number): number => new Date(time).setHours(23, 59, 59, 999);
/** The last day of what lasts from one moment to another. What ends at midnight is not on the next day. */
export const lastDayOf = (begin: number, end = begin): number => dayOf(Math.max(begin, end - 1));
/** The moment at a time of day, on the day of another moment. */
export const momentAt = (day: number, minutes: number): number => new Date(day).setHours(0, minutes, 0, 0);
/** A day as the server gets it. It is the same day in other time zones, and the odd minute keeps it from being taken for a midnight there. */
export const noonOf = (day: number): number => momentAt(day, 12 * 60 + 1);
const HOUR = 3_600_000;
/**
 * The day that a time from the server stands for. Most servers send the midnight that it begins with there. In another time zone this may be the evening before, but
 * eleven hours later it is the same day in both. Any time that is no whole hour is on its own day.
 */
export const dayFromServer = (time: number): number => dayOf(time % HOUR === 0 ? time + 11 * HOUR : time);
/** The minutes that pass on a day between two times of day. When the clocks change there is an hour more or less. */
export const minutesBetween = (day: number, start: number, end: number): number => (momentAt(day, end) - momentAt(day, start)) / 60_000;
/** The start of the day that is some days after a time. */
export const daysAfter = (time: number, days: number): number => new Date(dayOf(time)).setDate(new Date(time).getDate() + days);

const formats = new Map<string, Intl.DateTimeFormat>();

/** Formats are kept: to make one takes longer than to draw a list. */
function names(days: Date[], style: Intl.DateTimeFormatOptions): string[] {
  const locale = text('mob.G_Locale');
  const key = `${locale} ${JSON.stringify(style)}`;
  const format = formats.get(key) ?? new Intl.DateTimeFormat(locale, style);
  formats.set(key, format);
  return days.map(format.format);
}

/** The names of the months, and those of the days of the week from Monday on, in the user's language. */
export const monthNames = (): string[] => names(Array.from({ length: 12 }, (_, month) => new Date(2024, month)), { month: 'long' });
export const weekdayNames = (weekday: 'short' | 'long' = 'short'): string[] => names(Array.from({ length: 7 }, (_, day) => new Date(2024, 0, 1 + day)), { weekday });

/** The word after a number of days: "1 day", "3 days". */
export const dayOrDays = (count: number): string => text(count === 1 ? 'mob.G_Giorno' : 'mob.G_Giorni');

/** How long ago a moment was: "Circa 3 minuti fa". */
export function date2Language(moment: number): string {
  const minutes = Math.floor((Date.now() - moment) / 60_000);
  if (minutes < 1) return text('mob.G_Adesso');
  const [count, one, many] = minutes < 60 ? [minutes, 'mob.G_Minuto', 'mob.G_Minuti'] as const
    : minutes < 24 * 60 ? [Math.floor(minutes / 60), 'mob.G_Ora', 'mob.G_Ore'] as const
    : [Math.floor(minutes / 24 / 60), 'mob.G_Giorno', 'mob.G_Giorni'] as const;
  return `${text('mob.G_TestoDataPre')} ${count} ${text(count === 1 ? one : many)} ${text('mob.G_TestoDataPost')}`;
}
