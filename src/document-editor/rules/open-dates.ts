import type { DeliveryDate } from '#articles/stock/rules/arrivals.ts';
import { dateText } from '#base/dates.ts';

/** The open dates for a delivery, as the user chooses from them. The chosen one is there, too, if it is no longer open. */
export function openDates(open: readonly DeliveryDate[], chosen: number | null | undefined): (readonly [day: number, name: string])[] {
  const all = !chosen || open.some(({ data }) => data === chosen) ? open : [...open, { data: chosen, descr: null }];
  return all.toSorted((a, b) => a.data - b.data).map(({ data, descr }) => [data, descr || dateText(data)]);
}
