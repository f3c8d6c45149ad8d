// What is ordered beyond the present stock is delivered when it arrives.
import { big, plain, rounded, type Amount } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { AvailabilityEntry, ColourEntry } from '../rows/draft.ts';

/** A part of an ordered quantity, with the day of its delivery. */
export interface Part { readonly qta: Amount; readonly dt_consegna: number | null }

/** Divides a quantity among what is there now and the next arrivals. More than there will ever be is refused. */
export function inArrivals({ qta, dt_consegna }: Part, available: readonly AvailabilityEntry[]): Part[] {
  const most = available.reduce((sum, { valore }) => sum.plus(big(valore)), big(0));
  if (big(qta).gt(most)) throw new Failure(`${text('mob.Doc_QtaInsTroppoAlta')} ( Max : ${plain(rounded(most, 12))})`);
  const parts: Part[] = [];
  let rest = big(qta);
  for (const { valore, dt_inizio } of available) {
    const part = rest.gt(big(valore)) ? big(valore) : rest;
    if (!part.eq(0)) parts.push({ qta: rounded(part, 12), dt_consegna: dt_inizio ?? dt_consegna });
    rest = rest.minus(part);
  }
  return parts.length ? parts : [{ qta, dt_consegna }];
}

type Sizes = ColourEntry['taglie'];

const none = rounded(big(0));
const less = (quantity: Amount, other: Amount): Amount => rounded(big(quantity).minus(big(other)), 12);

/**
 * Divides the colours of a row in the same way, except those that are stored already. What a size has too much of becomes a further entry, which is delivered
 * with the next arrival of this size.
 */
export function coloursInArrivals(entries: readonly ColourEntry[]): ColourEntry[] {
  const all = [...entries];
  for (let i = 0; i < all.length; i++) { // the further entries are divided, too
    for (const [size, { qta }] of Object.entries(all[i]!.taglie)) {
      const entry = all[i]!;
      if (entry.sn_sempre_ord === 'S' || entry.bloccato === 'G' || big(qta).lte(0)) continue;
      const [first, ...later] = entry.consegne?.[size] ?? [];
      if (!first) throw new Failure(text('mob.Doc_QtaInEccessoRilev'));
      const dated = { ...entry, dt_cons: first.nr_rientro ? first.dt_inizio : entry.dt_cons ?? null };
      const there = rounded(big(first.valore), 12);
      const excess = less(qta, there);
      all[i] = big(excess).gt(0) ? { ...dated, qtaTot: less(entry.qtaTot, excess), taglie: { ...entry.taglie, [size]: { ...entry.taglie[size]!, qta: there } } } : dated;
      if (big(excess).gt(0)) all.push(further(dated, all.length, { size, excess, later }));
    }
  }
  return all;
}

interface Further { readonly size: string; readonly excess: Amount; readonly later: readonly AvailabilityEntry[] }

const further = (entry: ColourEntry, id_array: number, { size, excess, later }: Further): ColourEntry => ({
  ...entry, id_array, id_rigo_app: null, nuovaRiga: true, qtaTot: excess, consegne: { ...entry.consegne, [size]: later },
  taglie: Object.fromEntries(Object.keys(entry.taglie).map((key): [string, Sizes[string]] => [key, { qta: key === size ? excess : none, nuovaRiga: true }])),
});
