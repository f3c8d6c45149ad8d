// The price of a plain row, its discounts, and what it costs.
import { big, rounded, type Amount } from '#base/amount.ts';
import { percent } from '#base/discounts.ts';
import type { ChosenPrice } from '#articles/priced-article.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import type { PlainDraft } from '../rows/draft.ts';
import { rowAmount } from './amounts.ts';
import { toFirst, toSecond } from './row-quantities.ts';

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

/** What was found for another date of delivery. Without a price nothing is sold on that day. */
export interface Repriced extends Pick<PlainDraft, 'unitario' | 'unitario2' | 'p1' | 'p2' | 'p3'> {}

/** The row with the price of another date. A promotion no longer counts, and the customer's discounts stay. */
export const repriced = (draft: PlainDraft, { unitario, unitario2, p1, p2, p3 }: Repriced): PlainDraft =>
  ({ ...priced(draft, { unitario, unitario2 }), p1, p2, p3, promo_attiva: false });

/** The row with another price of its article: that of a promotion, or the usual one. Its unit may be another one, too. */
export function withChosenPrice(draft: PlainDraft, chosen: ChosenPrice): PlainDraft {
  const { prezzo, cod_um, valore_2, cod_um_2, promo_attiva, sco1: p1, sco2: p2, sco3: p3, sco4: p4, sco5: p5, sco6: p6 } = chosen;
  const units = { cod_um: cod_um || draft.cod_um, cod_um2: cod_um_2 || draft.cod_um2 };
  return priced({ ...draft, ...units, promo_attiva, p1, p2, p3, p4, p5, p6 }, { unitario: prezzo, unitario2: valore_2 });
}

/** The discounts as the user sees them: "10% 5%". */
export const discountsText = ({ p1, p2, p3, p4, p5, p6 }: { readonly [P in 'p1' | 'p2' | 'p3' | 'p4' | 'p5' | 'p6']: Amount | null }): string =>
  [p1, p2, p3, p4, p5, p6].map((discount) => Number(percent(discount))).filter(Boolean).map((discount) => `${discount}%`).join(' ');
