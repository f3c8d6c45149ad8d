// A visit recurs on a day of the week, 1 for Monday; the day of a single visit is held as its midnight UTC.
import { text } from '#base/texts.ts';

export const weekdayOf = (now: Date): number => now.getDay() || 7;

/** The device's date, whatever it is in Greenwich. */
export const visitDay = (now: Date): number => Date.UTC(now.getFullYear(), now.getMonth(), now.getDate());

/** The local midnight of such a day. */
export function localDay(day: number): number {
  const date = new Date(day);
  return new Date(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()).getTime();
}

/** Monday 21 December 2026 */
export const dayName = (day: number): string =>
  new Date(localDay(day)).toLocaleDateString(text('mob.G_Locale'), { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' });
