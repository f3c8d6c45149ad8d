import { dayOf } from '#base/dates.ts';
import type { PlanFilterEntry } from '../records.ts';

/** Whether the user can create events in a calendar on one of these days. Without a calendar it is his own. */
export function mayCreate(calendar: Pick<PlanFilterEntry, 'what_can_see' | 'dt_ini_val' | 'dt_fi_val'> | null, first: number, last: number): boolean {
  const { what_can_see: level, dt_ini_val, dt_fi_val } = calendar ?? {};
  const isAllowed = level === undefined || level === 2;
  return isAllowed && (!dt_ini_val || dayOf(dt_ini_val) <= last) && (!dt_fi_val || dt_fi_val >= first);
}
