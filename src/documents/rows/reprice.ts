// What an article costs in a row that is delivered on another day: the same as in a new row then.
import { big, rounded, type Amount } from '#base/amount.ts';
import { idO_ricavaScontiSecondoGESCO, percent } from '#base/discounts.ts';
import { step } from '#base/failure.ts';
import type { ChosenPrice } from '#articles/priced-article.ts';
import { articleOn } from '#articles/query/list.ts';
import { priceDate } from '#articles/query/sources.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import { colourPriceOf } from '#catalogue/article-information.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentHeader } from '../header.ts';
import { isPricedAtDelivery } from '../rules/features.ts';
import { priceOf, repriced, rowPriceOf, type RowPrice } from '../rules/row-prices.ts';
import { hasPeriods } from './delivery.ts';
import type { ColourEntry, PlainDraft } from './draft.ts';
import { vatAtPrice } from './vat.ts';

interface Wanted {
  readonly article: string;
  /** Without a colour the price of the article itself counts. */
  readonly colour?: string | null | undefined;
  readonly date: number;
  /** The unit of the row. A price for another one is of no use. */
  readonly unit?: string | null | undefined;
}

const none = rounded(big(0));

const isFor = (unit: string | null | undefined, { cod_um }: Partial<Pick<ChosenPrice, 'cod_um'>>): boolean => !unit || !cod_um || cod_um === unit;

/** Finds what a plain row costs on a day: neither a promotion nor the last sale counts. Without a price nothing is sold then. */
export async function idO_ricalcolaPrezzoRigaNoTC(db: Sql, header: DocumentHeader, { colour, ...wanted }: Wanted): Promise<RowPrice> {
  if (colour && colour !== NO_COLOUR) return priceInPlainRow(await idO_RicalcolaPrezzo(db, header, { colour, ...wanted }));
  const found = await step('LISTINI', articleOn(db, header, wanted));
  return found && isFor(wanted.unit, found) ? rowPriceOf(found) : priceInPlainRow(colourPrice());
}

/** The row at its usual price on a day. */
export async function pricedOn(db: Sql, header: DocumentHeader, draft: PlainDraft, date: number): Promise<PlainDraft> {
  const { id_articolo: article, id_colore: colour, cod_um: unit } = draft;
  const priced = repriced(draft, await idO_ricalcolaPrezzoRigaNoTC(db, header, { article, colour, date, unit }));
  return { ...priced, ...await vatAtPrice(db, header, priced) };
}

/**
 * The row when it is delivered on another day. If the document has the prices of the delivery, the new one counts. But what was agreed stays, and that is every
 * price that isn't the usual one of its day. Without a date of delivery this is the day of the order.
 */
export async function movedTo(db: Sql, header: DocumentHeader, draft: PlainDraft, date: number): Promise<PlainDraft> {
  const moved = { ...draft, dt_consegna: date };
  if (!isPricedAtDelivery(header)) return moved;
  const [before, after] = [await pricedOn(db, header, draft, draft.dt_consegna || header.dt_ord), await pricedOn(db, header, moved, date)];
  return termsOf(before) === termsOf(draft) && Number(priceOf(after)) ? after : moved;
}

const termsOf = (draft: PlainDraft): string => JSON.stringify([priceOf(draft), draft.p1, draft.p2, draft.p3, draft.p4, draft.p5, draft.p6].map(Number));

/** Whether an article costs something else on the day of its delivery than in the list that it was chosen in. Promotions and the last sale don't depend on the day. */
export const costsOtherwise = (header: DocumentHeader, { promo_attiva, AHUPV }: Pick<ChosenPrice, 'promo_attiva' | 'AHUPV'>, date: number | null): date is number =>
  isPricedAtDelivery(header) && !!date && date !== priceDate(header) && !promo_attiva && AHUPV !== 'S';

export interface ColourPrice {
  readonly prezzo: Amount;
  /** The unit that it is for, if the price list names one. */
  readonly cod_um?: string | null;
  readonly sco1: Amount;
  readonly sco2: Amount;
  readonly sco3: Amount;
  readonly others?: ColourEntry['others'];
}

type Found = { readonly [P in 'prezzo' | `sco${1 | 2 | 3 | 4 | 5 | 6}`]?: Amount | null } & { readonly cod_um?: string | null };

/** The price of a colour as a row has it: what is missing is 0. */
export const colourPrice = ({ prezzo, cod_um, sco1, sco2, sco3, sco4, sco5, sco6 }: Found = {}): ColourPrice => ({
  prezzo: prezzo || none, ...cod_um && { cod_um }, sco1: sco1 || none, sco2: sco2 || none, sco3: sco3 || none,
  others: { p4: sco4 || none, p5: sco5 || none, p6: sco6 || none },
});

/**
 * The price that was found for a colour, with the customer's discounts. With some rules they follow those of the colour. Otherwise, and always where goods are
 * delivered in periods, they have replaced them already.
 */
export function customerPrice(header: DocumentHeader, { prezzo = null, cod_um, ...found }: Found = {}): ColourPrice {
  const { GESCO, r_sco1, r_sco2, r_sco3 } = header;
  const { sconti: [sco1, sco2, sco3, sco4, sco5, sco6], unitario } = idO_ricavaScontiSecondoGESCO({
    list: [found.sco1, found.sco2, found.sco3].map(percent), customer: [r_sco1, r_sco2, r_sco3], price: prezzo, rule: GESCO === 0 || hasPeriods(header) ? 3 : GESCO,
  });
  return colourPrice({ prezzo: unitario, cod_um, sco1, sco2, sco3, sco4, sco5, sco6 });
}

/** The price of a colour in a plain row. */
export const priceInPlainRow = ({ prezzo, sco1: p1, sco2: p2, sco3: p3, others }: ColourPrice): RowPrice =>
  ({ unitario: prezzo, unitario2: null, tp_prezzo: 'P', p1, p2, p3, p4: others?.p4 ?? none, p5: others?.p5 ?? none, p6: others?.p6 ?? none, promo_attiva: false });

/** Finds what a colour costs on a day. */
export async function idO_RicalcolaPrezzo(db: Sql, header: DocumentHeader, { colour, ...wanted }: Wanted): Promise<ColourPrice> {
  if (!colour || colour === NO_COLOUR) {
    const { unitario: prezzo, p1: sco1, p2: sco2, p3: sco3, p4: sco4, p5: sco5, p6: sco6 } = await idO_ricalcolaPrezzoRigaNoTC(db, header, wanted);
    return colourPrice({ prezzo, sco1, sco2, sco3, sco4, sco5, sco6 });
  }
  const found = await step('LISTINI', colourPriceOf(db, header, { colour, ...wanted }));
  return { ...customerPrice(header, found && isFor(wanted.unit, found) ? found : undefined), ...hasPeriods(header) && customerDiscounts(header) };
}

/** The discounts that the customer gets on every row, if there are any. */
export function customerDiscounts({ r_sco1, r_sco2, r_sco3 }: DocumentHeader): Partial<Pick<ColourPrice, 'sco1' | 'sco2' | 'sco3'>> {
  const [sco1, sco2, sco3] = [percent(r_sco1), percent(r_sco2), percent(r_sco3)];
  return [sco1, sco2, sco3].some(Number) ? { sco1, sco2, sco3 } : {};
}
