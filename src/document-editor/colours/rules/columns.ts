// What the rows of a colour show: a cell for each size, and what is available of it.
import type { Amount } from '#base/amount.ts';
import type { Size } from '#articles/record.ts';
import type { ColourEntry } from '#documents/rows/draft.ts';

/** A size, and the title of its cells. */
export interface Column { readonly size: string; readonly title: string }

/** The sizes of an article, and those that it no longer has but a stored row does. An article without sizes has one column for the quantity. */
export function columnsOf(sizes: readonly Size[], entries: readonly Pick<ColourEntry, 'taglie'>[], quantity: string): Column[] {
  const used = new Set(entries.flatMap(({ taglie }) => Object.keys(taglie)));
  const columns = sizes.filter(({ idt }) => used.delete(idt)).map(({ idt, ctg }) => ({ size: idt, title: ctg }));
  return [...columns, ...[...used].map((size) => ({ size, title: size === 'qta' ? quantity : size }))];
}

/** What is available from a date on. Without a date it is there now. */
export interface Available { readonly date: number | null; readonly quantities: readonly (Amount | 0)[] }

/** What is there now of each size, and the next three arrivals. A colour that can always be ordered has none. */
export function availableOf({ sn_sempre_ord, consegnePerData }: ColourEntry, columns: readonly Column[]): Available[] {
  if (sn_sempre_ord === 'S') return [];
  const steps = consegnePerData?.length ? consegnePerData.slice(0, 4) : [{ dt_inizio: null }];
  return steps.map((step: Readonly<Record<string, Amount | number | null>>) => ({
    date: step['dt_inizio'] as number | null,
    quantities: columns.map(({ size }) => (step[size] ?? 0) as Amount | 0),
  }));
}
