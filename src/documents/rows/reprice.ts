// What an article costs in a row that is delivered on another day: the same as in a new row then.
import { big, rounded, type Amount } from '#base/amount.ts';
import { percent } from '#base/discounts.ts';
import { step } from '#base/failure.ts';
import type { ChosenPrice, PricedArticle } from '#articles/priced-article.ts';
import { coloursOn, type PricedColour } from '#articles/query/colours.ts';
import { articleOn } from '#articles/query/list.ts';
import { priceDate } from '#articles/query/sources.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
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

type Chosen = Pick<ChosenPrice, 'promo_attiva' | 'AHUPV'>;

/** Whether a price is that of a promotion or of the last sale. It depends neither on the day nor on the discounts of the customer. */
const isSpecial = ({ promo_attiva, AHUPV }: Chosen): boolean => promo_attiva || AHUPV === 'S';

/** Whether an article costs something else on the day of its delivery than in the list that it was chosen in. */
export const costsOtherwise = (header: DocumentHeader, chosen: Chosen, date: number | null): date is number =>
  isPricedAtDelivery(header) && !!date && date !== priceDate(header) && !isSpecial(chosen);

export interface ColourPrice {
  readonly prezzo: Amount;
  /** The unit that it is for, if the price list names one. */
  readonly cod_um?: string | null;
  readonly sco1: Amount;
  readonly sco2: Amount;
  readonly sco3: Amount;
  readonly others?: ColourEntry['others'];
}

/** The price of an article or a colour as a row by colour and size has it: what is missing is 0. */
export const colourPrice = ({ prezzo, cod_um, sco1, sco2, sco3, sco4, sco5, sco6 }: Partial<ChosenPrice> = {}): ColourPrice => ({
  prezzo: prezzo || none, ...cod_um && { cod_um }, sco1: sco1 || none, sco2: sco2 || none, sco3: sco3 || none,
  others: { p4: sco4 || none, p5: sco5 || none, p6: sco6 || none },
});

type FoundPrice = ChosenPrice & Partial<Pick<PricedArticle, 'prezzo_std'>>;

/** The price that was found for a colour. Where goods are delivered in periods, the customer's discounts replace those of a price list, whatever the rule. */
function priceOfColour(header: DocumentHeader, colour: FoundPrice): ColourPrice {
  const [sco1, sco2, sco3] = [header.r_sco1, header.r_sco2, header.r_sco3].map(percent) as [Amount, Amount, Amount];
  const isReplaced = hasPeriods(header) && [sco1, sco2, sco3].some(Number) && !isSpecial(colour);
  return colourPrice(isReplaced ? { prezzo: colour.prezzo_std ?? colour.prezzo, cod_um: colour.cod_um, sco1, sco2, sco3 } : colour);
}

/** The price of a colour in a plain row. */
export const priceInPlainRow = ({ prezzo, sco1: p1, sco2: p2, sco3: p3, others }: ColourPrice): RowPrice =>
  ({ unitario: prezzo, unitario2: null, tp_prezzo: 'P', p1, p2, p3, p4: others?.p4 ?? none, p5: others?.p5 ?? none, p6: others?.p6 ?? none, promo_attiva: false });

/** Finds what colours of an article cost in new rows that are delivered on a day. If nothing is known of the prices then, those of the list stay. */
export async function newColourPrices(
  db: Sql, header: DocumentHeader, colours: readonly (Pick<PricedColour, 'id_articolo' | 'id_colore'> & FoundPrice)[], date: number | null,
): Promise<ColourPrice[]> {
  const moved = colours.filter((colour) => costsOtherwise(header, colour, date));
  const found = moved[0] ? await step('LISTINI', coloursOn(db, header, { article: moved[0].id_articolo, colours: moved.map(({ id_colore }) => id_colore), date: date! })) : [];
  return colours.map((colour) => priceOfColour(header, found.find(({ id_colore, prezzo }) => id_colore === colour.id_colore && Number(prezzo)) ?? colour));
}

/** Finds what a colour costs on a day. */
export async function idO_RicalcolaPrezzo(db: Sql, header: DocumentHeader, { colour, ...wanted }: Wanted): Promise<ColourPrice> {
  const isPlain = !colour || colour === NO_COLOUR;
  const found = await step('LISTINI', isPlain ? articleOn(db, header, wanted) : coloursOn(db, header, { colours: [colour], ...wanted }).then(([one]) => one));
  if (!found || !isFor(wanted.unit, found)) return colourPrice();
  return isPlain ? colourPrice(found) : priceOfColour(header, found);
}
