// The price of a plain row, its discounts, and what it costs.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { Candidates, ChosenPrice } from '#articles/priced-article.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import type { PlainDraft } from '../rows/draft.ts';
import { rowAmount } from './amounts.ts';
import { inPackagings, toFirst, toSecond } from './row-quantities.ts';

const none = rounded(big(0));

type Units = Pick<DocumentiRRow, 'tp_prezzo' | 'cod_um' | 'cod_um2'>;

/** Whether the price is per second unit. */
const isPerSecond = ({ tp_prezzo, cod_um2 }: Units): boolean => tp_prezzo === 'S' && !!cod_um2;

/** The price that counts, which is also the one that is stored. */
export const priceOf = (draft: PlainDraft): Amount | null => (isPerSecond(draft) ? draft.unitario2 : draft.unitario);

/** The unit that a price is for. */
export const priceUnitOf = (row: Units): string => (isPerSecond(row) ? row.cod_um2 : row.cod_um) ?? '';

/** What a row costs. */
export const draftAmount = (draft: PlainDraft): Amount => rowAmount({ ...draft, unitario: priceOf(draft) });

/** The row with new prices. The one that doesn't count follows from the other. */
function priced(draft: PlainDraft, { unitario, unitario2 }: Pick<PlainDraft, 'unitario' | 'unitario2'>): PlainDraft {
  if (!isPerSecond(draft)) return { ...draft, unitario, unitario2: toFirst(unitario, draft) };
  const second = unitario2 || toFirst(unitario, draft);
  return { ...draft, unitario: toSecond(second, draft) ?? unitario, unitario2: second };
}

/** The row after the user has typed a price. */
export const withPrice = (draft: PlainDraft, price: Amount): PlainDraft => priced(draft, isPerSecond(draft) ? { unitario: null, unitario2: price } : { unitario: price, unitario2: null });

/** A typed discount as it counts. There is none above 100 %, but a negative one raises the price. */
export const acceptedDiscount = (typed: Amount): Amount => (big(typed).gt(100) ? rounded(big(100)) : typed);

type Terms = 'unitario' | 'unitario2' | 'tp_prezzo' | 'p1' | 'p2' | 'p3' | 'p4' | 'p5' | 'p6' | 'promo_attiva';

/** What a row takes over from a price, and the other prices that it can change to. */
export interface RowPrice extends Pick<PlainDraft, Terms>, Partial<Candidates> {}

/** The price of an article, as a row has it. */
export const rowPriceOf = (article: ChosenPrice & Partial<Candidates>): RowPrice => ({
  ...Object.fromEntries(Object.entries(article).filter(([name]) => /_(std|upv|promo|trovato)$/.test(name))),
  unitario: article.prezzo ?? none, unitario2: article.valore_2, tp_prezzo: article.tp_prezzo, promo_attiva: article.promo_attiva,
  p1: article.sco1, p2: article.sco2, p3: article.sco3, p4: article.sco4, p5: article.sco5, p6: article.sco6,
});

/** The row at another price. Every row gets its price here, so that it doesn't matter when. Only with a conversion the price can count per second unit. */
export const repriced = (draft: Omit<PlainDraft, Terms>, price: RowPrice): PlainDraft =>
  priced({ ...draft, ...price, tp_prezzo: draft.cod_um2 && draft.coeff_um ? price.tp_prezzo : 'P' }, price);

/** The row in the unit of another price. If it is another one than before, the quantity is typed anew: ten pieces are not ten boxes. */
export function inUnitOf({ cod_um: unit }: Partial<Pick<ChosenPrice, 'cod_um'>>, draft: PlainDraft): PlainDraft {
  const cod_um = unit || draft.um_v || draft.cod_um;
  return cod_um === draft.cod_um ? draft : { ...inPackagings(draft, '', none), cod_um, qta: none, qt2: none };
}

/** The row with another price of its article: that of a promotion, or the usual one. */
export const withChosenPrice = (draft: PlainDraft, chosen: ChosenPrice): PlainDraft =>
  repriced({ ...inUnitOf(chosen, draft), cod_um2: chosen.cod_um_2 || draft.cod_um2 }, rowPriceOf(chosen));
