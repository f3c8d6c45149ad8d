// The calendar that the user has chosen, and those that he chose before.
import { shared, stored } from '#base/shared.ts';
import type { PlanFilterEntry } from './records.ts';

/** A calendar with its kind: "ute" for a user, "grp" for a group; all others are resources. */
export interface ShownCalendar extends PlanFilterEntry { readonly kind: string }

/** Null is the calendar of the user himself. */
export const shownCalendar = shared<ShownCalendar | null>(null);

/** The last ten calendars of a kind, the latest first. */
export const recentCalendars = (kind: string) => stored<readonly PlanFilterEntry[]>(`lastFiltroPlanning_${kind}`, []);

/** Shows a calendar. If the user chose it before, it comes first in the list again. */
export function showCalendar(kind: string, entry: PlanFilterEntry): void {
  const recent = recentCalendars(kind);
  const isEntry = ({ idrecord }: PlanFilterEntry): boolean => String(idrecord) === entry.idrecord; // an earlier version of the app may have stored a number
  recent.value = [recent.value.find(isEntry) ?? entry, ...recent.value.filter((other) => !isEntry(other))].slice(0, 10);
  shownCalendar.value = { ...entry, kind };
}
