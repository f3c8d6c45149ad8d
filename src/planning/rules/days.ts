// Events in the order of the lists, for a day or for a month with all its days.
import { dateText, dayFromServer, dayOf, daysAfter, lastDayOf, lastMomentOf, minutesOf, momentAt, timeText } from '#base/dates.ts';
import type { PlanningEventItem, WorkingHours } from '../records.ts';

const DAY = 86_400_000;

/** An event on one day. An event of several days has a row on each of them. */
export interface EventRow { readonly day: number; readonly event: PlanningEventItem }
/** The heading of a day. */
export interface DayRow { readonly day: number; readonly event?: undefined }

/** Whether an event of this kind has times. An event without a kind has them, too. */
export const hasTimes = (kind: PlanningEventItem['tpOra']): boolean => kind !== 'I' && kind !== 'N';

const ranks = { I: 0, D: 1, N: 2 } as const;
const rankOf = ({ tpOra }: PlanningEventItem): number => ranks[tpOra ?? 'D'];

/** Sorts events by their first day: all-day events first, those without times last. Of two that begin together the shorter or the longer one is first. */
export function sortEvents<E extends PlanningEventItem>(events: readonly E[], first: 'shorter' | 'longer' = 'shorter'): E[] {
  const sign = first === 'shorter' ? 1 : -1;
  const keyed = events.map((event) => ({ event, keys: [dayOf(event.dtIni), rankOf(event), event.dtIni, sign * (event.dtFin ?? 0), event.idEve ?? 0] }));
  return keyed.sort((a, b) => differenceOf(a.keys, b.keys)).map(({ event }) => event);
}

function differenceOf(a: readonly number[], b: readonly number[]): number {
  const i = a.findIndex((key, i) => key !== b[i]);
  return i < 0 ? 0 : a[i]! - b[i]!;
}

export const dayRows = (events: readonly PlanningEventItem[], day: number): EventRow[] =>
  sortEvents(events).map((event) => ({ day, event }));

/** Whether an event belongs to this company and is no exception, such as a holiday. */
export const isOrdinary = ({ ecc, altraAz }: PlanningEventItem): boolean => ecc !== 'S' && altraAz !== 'S';

/** Whether an event is shorter than a day. It may end on the next one. */
export const isShort = ({ dtIni, dtFin = dtIni }: Pick<PlanningEventItem, 'dtIni' | 'dtFin'>): boolean =>
  dtFin >= dtIni && dtFin < momentAt(daysAfter(dtIni, 1), minutesOf(dtIni));

/** When the next event can begin if the user asks for one at this event in the list of a day: when it ends, but on the same day if it lasts for several. */
export function nextStart(event: PlanningEventItem, day: number): number {
  const { dtIni, dtFin = dtIni } = event;
  return isShort(event) ? dtFin : momentAt(day, minutesOf(dtFin));
}

/** Puts an event of this kind on its days here. If it lasts whole days, it does so from midnight to midnight on the server, which may be in another time zone. */
export function onItsDays<E extends Pick<PlanningEventItem, 'dtIni' | 'dtFin'>>(event: E, kind: PlanningEventItem['tpOra']): E {
  const { dtIni, dtFin = kind === 'I' ? dtIni + DAY : dtIni } = event;
  const days = Math.round((dtFin - dtIni) / DAY);
  const isWhole = days > 0 && Math.abs(dtFin - dtIni - days * DAY) < DAY / 12; // it may end some minutes before midnight, and a day can have 23 or 25 hours
  if (hasTimes(kind) || !isWhole) return event;
  const first = dayFromServer(dtIni);
  return { ...event, dtIni: first, dtFin: lastMomentOf(daysAfter(first, days - 1)), later: dtIni - first };
}

/** The number of days from one time to another. It is rounded, because a day can have 23 or 25 hours. */
export const daysBetween = (from: number, to: number): number => Math.round((dayOf(to) - dayOf(from)) / DAY);

/** The first and the last day of the month that a day is in. */
export function monthOf(day: number): [first: number, last: number] {
  const [year, month] = [new Date(day).getFullYear(), new Date(day).getMonth()];
  return [new Date(year, month, 1).getTime(), new Date(year, month + 1, 0).getTime()];
}

/** An event as it is sorted on a day. On its later days it counts as beginning with the working hours, and `begun` is the event itself. */
type OnDay = PlanningEventItem & { readonly begun?: PlanningEventItem };

/** All days of a month with their events. */
export function monthRows(events: readonly PlanningEventItem[], month: number, hours: WorkingHours): (DayRow | EventRow)[] {
  const [firstDay, lastDay] = monthOf(month);
  const days = Array.from({ length: new Date(lastDay).getDate() }, (_, i) => ({ day: daysAfter(firstDay, i), events: [] as OnDay[] }));
  const begin = workingMinutes(hours)[0];
  const indexOf = (time: number): number => daysBetween(firstDay, time);
  for (const event of events) {
    const first = indexOf(event.dtIni);
    const last = indexOf(lastDayOf(event.dtIni, event.dtFin));
    for (let i = Math.max(first, 0); i <= Math.min(last, days.length - 1); i++) {
      const on = days[i]!;
      on.events.push(i === first ? event : { ...event, dtIni: momentAt(on.day, begin), begun: event });
    }
  }
  return days.flatMap(({ day, events }) => [
    { day },
    ...sortEvents(events).map((event) => ({ day, event: event.begun ?? event })),
  ]);
}

/** The time of a moment, with its date if it is on another day: "22:00 [22/12/2026]". */
const timeOn = (time: number | undefined, day: number): string =>
  (time ? `${timeText(minutesOf(time))}${dayOf(time) === dayOf(day) ? '' : ` [${dateText(time)}]`}` : '??');

/** When an event is, as a list shows it on a day. */
export const whenOn = ({ desOra, dtIni, dtFin }: PlanningEventItem, day: number): string => desOra || `${timeOn(dtIni, day)} - ${timeOn(dtFin, day)}`;

/** The working hours in minutes since midnight. Without any they are from 8 to 18. */
export function workingMinutes({ oraIni = 0, minIni = 0, oraFi = 0, minFi = 0 }: WorkingHours): [begin: number, end: number] {
  const [begin, end] = [oraIni * 60 + minIni, oraFi * 60 + minFi];
  return begin < end ? [begin, end] : [8 * 60, 18 * 60];
}
