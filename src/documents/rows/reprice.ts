// What an article costs in a row that is delivered on another day: the same as in a new row then.
import { big, rounded, type Amount } from '#base/amount.ts';
import { idO_ricavaScontiSecondoGESCO, percent } from '#base/discounts.ts';
import { step } from '#base/failure.ts';
import { articleOn } from '#articles/query/list.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import { colourPriceOf } from '#catalogue/article-information.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentHeader } from '../header.ts';
import { rowPriceOf, type RowPrice } from '../rules/row-prices.ts';
import { hasPeriods } from './delivery.ts';

interface Wanted {
  readonly article: string;
  /** Without a colour the price of the article itself counts. */
  readonly colour?: string | null | undefined;
  readonly date: number;
}

const none = rounded(big(0));

/** Finds what a plain row costs on a day: neither a promotion nor the last sale counts. Without a price nothing is sold then. */
export async function idO_ricalcolaPrezzoRigaNoTC(db: Sql, header: DocumentHeader, { article, colour, date }: Wanted): Promise<RowPrice> {
  if (colour && colour !== NO_COLOUR) return priceInPlainRow(header, await idO_RicalcolaPrezzo(db, header, { article, colour, date }));
  const found = await step('LISTINI', articleOn(db, header, { article, date }));
  return found ? rowPriceOf(found) : priceInPlainRow(header, colourPrice());
}

export interface ColourPrice { readonly prezzo: Amount; readonly sco1: Amount; readonly sco2: Amount; readonly sco3: Amount }

/** The price of a colour as a row has it: what is missing is 0. */
export const colourPrice = ({ prezzo, sco1, sco2, sco3 }: { readonly [P in keyof ColourPrice]?: Amount | null } = {}): ColourPrice =>
  ({ prezzo: prezzo || none, sco1: sco1 || none, sco2: sco2 || none, sco3: sco3 || none });

/**
 * The price of a colour in a plain row, which has six discounts. With some rules the customer's follow those of the colour. Otherwise, and always where goods are
 * delivered in periods, they have replaced them already.
 */
export function priceInPlainRow(header: DocumentHeader, { prezzo, sco1, sco2, sco3 }: ColourPrice): RowPrice {
  const { GESCO, r_sco1, r_sco2, r_sco3 } = header;
  const { sconti: [p1 = none, p2 = none, p3 = none, p4 = none, p5 = none, p6 = none], unitario } = idO_ricavaScontiSecondoGESCO({
    list: [sco1, sco2, sco3], customer: [r_sco1, r_sco2, r_sco3], price: prezzo, rule: GESCO === 0 || hasPeriods(header) ? 3 : GESCO,
  });
  return { unitario: unitario ?? none, unitario2: null, tp_prezzo: 'P', p1, p2, p3, p4, p5, p6, promo_attiva: false };
}

/** Finds what a colour costs on a day. */
export async function idO_RicalcolaPrezzo(db: Sql, header: DocumentHeader, { article, colour, date }: Wanted): Promise<ColourPrice> {
  if (!colour || colour === NO_COLOUR) {
    const { unitario: prezzo, p1: sco1, p2: sco2, p3: sco3 } = await idO_ricalcolaPrezzoRigaNoTC(db, header, { article, date });
    return colourPrice({ prezzo, sco1, sco2, sco3 });
  }
  const found = await step('LISTINI', colourPriceOf(db, { ...header, tp_d_listino: 'C', dt_cons: date }, { article, colour }));
  return { ...colourPrice(found), ...hasPeriods(header) && customerDiscounts(header) };
}

/** The discounts that the customer gets on every row, if there are any. */
export function customerDiscounts({ r_sco1, r_sco2, r_sco3 }: DocumentHeader): Partial<Omit<ColourPrice, 'prezzo'>> {
  const [sco1, sco2, sco3] = [percent(r_sco1), percent(r_sco2), percent(r_sco3)];
  return [sco1, sco2, sco3].some(Number) ? { sco1, sco2, sco3 } : {};
}
