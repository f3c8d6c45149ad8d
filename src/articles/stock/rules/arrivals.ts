// What is available of an article now, and what will arrive.
import { big, rounded, type Amount } from '#base/amount.ts';

/** The quantity of a colour and size that is available from a date on. Without a date it is there now; without sizes the size is "qta". */
export interface Arrival {
  readonly colour: string;
  readonly size: string;
  readonly dt_inizio: number | null;
  readonly valore: Amount;
}

/** A date on which articles can be delivered, with its name. */
export interface DeliveryDate { readonly data: number; readonly descr: string | null }

/** `nr_rientro` counts the arrivals of a colour; 0 is what is there now. */
export interface AvailabilityEntry { readonly dt_inizio: number | null; readonly valore: Amount | 0; readonly nr_rientro: number }

/** By colour and size: what can be ordered. The first entry of each list is what is there now. */
export type AvailabilityBySize = Readonly<Record<string, Readonly<Record<string, readonly AvailabilityEntry[]>>>>;

/** By colour: the quantity of each size for each date. The first entry is what is there now. What is owed to others is below 0. */
export type AvailabilityByDate = Readonly<Record<string, readonly ({ readonly dt_inizio: number | null } & Readonly<Record<string, Amount | number | null>>)[]>>;

/** What can be ordered now and of each arrival. A quantity below 0 is owed to others: it is taken from what is there earlier and, if that isn't enough, from what comes next. */
function free(entries: readonly AvailabilityEntry[]): AvailabilityEntry[] {
  const left = entries.map(({ valore }) => big(valore));
  const places = [...left.keys()];
  let owed = big(0);
  for (const i of [...places.toReversed(), ...places]) {
    const sum = left[i]!.plus(owed);
    owed = sum.lt(0) ? sum : big(0);
    left[i] = sum.minus(owed);
  }
  return entries.map((entry, i) => ({ ...entry, valore: rounded(left[i]!, 6) }));
}

/** Groups arrivals that are sorted by their date. */
export function groupArrivals(arrivals: readonly Arrival[]): { readonly bySize: AvailabilityBySize; readonly byDate: AvailabilityByDate } {
  const bySize: Record<string, Record<string, AvailabilityEntry[]>> = {};
  const byDate: Record<string, ({ dt_inizio: number | null } & Record<string, Amount | number | null>)[]> = {};
  const counts: Record<string, number> = {};
  for (const { colour, size, dt_inizio, valore } of arrivals) {
    const entries = (bySize[colour] ??= {})[size] ??= [{ dt_inizio: null, valore: 0, nr_rientro: 0 }];
    if (dt_inizio === null) entries[0] = { dt_inizio, valore, nr_rientro: 0 };
    else entries.push({ dt_inizio, valore, nr_rientro: counts[colour] = (counts[colour] ?? 0) + 1 });

    const dates = byDate[colour] ??= [{ dt_inizio: null }];
    if (dates.at(-1)!.dt_inizio !== dt_inizio) dates.push({ dt_inizio });
    dates.at(-1)![size] = valore;
  }
  for (const sizes of Object.values(bySize)) for (const [size, entries] of Object.entries(sizes)) sizes[size] = free(entries);
  return { bySize, byDate };
}
