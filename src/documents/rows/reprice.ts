// The prices of an article on another day.
import { big, rounded, type Amount } from '#base/amount.ts';
import { idO_ricavaScontiSecondoGESCO, percent } from '#base/discounts.ts';
import { step } from '#base/failure.ts';
import { classDiscounts, customerListPrice, listPrice, ownPrice } from '#articles/query/sources.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ListiniArtRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader } from '../header.ts';
import type { Repriced } from '../rules/row-prices.ts';
import { hasPeriods } from './delivery.ts';

interface Wanted {
  readonly article: string;
  /** Without a colour the price of the article itself counts. */
  readonly colour?: string | null | undefined;
  readonly date: number;
}

type Found = Pick<ListiniArtRow, 'id_soggetto' | 'prezzo' | 'valore_2' | 'sco1' | 'sco2' | 'sco3'>;

/** The price that is valid on a day: that of the customer alone or, if there is none, that of a price list. The lists are searched as for new rows. */
async function priceOn(db: Sql, { buyer, listDoc }: DocumentHeader, { article, colour, date }: Wanted): Promise<Found | undefined> {
  const valid = { buyer, date, condition: sql`p.id_colore IS ${colour === NO_COLOUR ? null : colour || null}` };
  const { customer, list, listDiscounts } = buyer;
  const byClass = customer && list && !listDiscounts ? sql`std.id_listino IS NOT NULL` : sql`FALSE`;
  const [found] = await step('LISTINI', db.select<Found>(sql`
    SELECT std.id_soggetto, std.prezzo, std.valore_2,
      iif(${byClass}, class.sco1, std.sco1) AS sco1, iif(${byClass}, class.sco2, std.sco2) AS sco2, iif(${byClass}, class.sco3, std.sco3) AS sco3
    FROM articoli a
    JOIN listini_art std ON std.id = coalesce(${ownPrice(valid)}, ${listPrice(listDoc, valid)}, ${customerListPrice(valid)}, ${listPrice(list, valid)})
    LEFT JOIN tab_scm class ON class.rowid = ${classDiscounts(buyer, date)}
    WHERE a.id_articolo = ${article} AND a.id_az_mrv = ${getIdDitta()} LIMIT 1`));
  return found;
}

const none = rounded(big(0));

/** Finds what a plain row costs on a day. Without a price nothing is sold then. The customer's discounts are joined to those of the price as in a new row. */
export async function idO_ricalcolaPrezzoRigaNoTC(db: Sql, header: DocumentHeader, wanted: Wanted): Promise<Repriced> {
  const found = await priceOn(db, header, wanted);
  if (!found) return { unitario: null, unitario2: null, p1: none, p2: none, p3: none };
  const { GESCO, r_sco1, r_sco2, r_sco3 } = header;
  const { sconti: [p1 = none, p2 = none, p3 = none], unitario, unitario2 } = idO_ricavaScontiSecondoGESCO({
    list: [found.sco1, found.sco2, found.sco3].map(percent), customer: [r_sco1, r_sco2, r_sco3].map(percent), price: found.prezzo, price2: found.valore_2,
    rule: found.id_soggetto && !GESCO ? 3 : GESCO,
  });
  return { unitario, unitario2, p1, p2, p3 };
}

interface ColourPrice { readonly prezzo: Amount | null; readonly sco1: Amount; readonly sco2: Amount; readonly sco3: Amount }

/**
 * Finds what a colour costs on a day. Its discounts are those of the price, unless the customer's replace them, as they always do where goods are delivered in
 * periods.
 */
export async function idO_RicalcolaPrezzo(db: Sql, header: DocumentHeader, wanted: Wanted): Promise<ColourPrice> {
  if (wanted.colour === NO_COLOUR) {
    const { unitario: prezzo, p1: sco1, p2: sco2, p3: sco3 } = await idO_ricalcolaPrezzoRigaNoTC(db, header, wanted);
    return { prezzo, sco1, sco2, sco3 };
  }
  const found = await priceOn(db, header, wanted);
  const replaced = found && (hasPeriods(header) || !found.id_soggetto && !header.GESCO);
  return { prezzo: found?.prezzo ?? null, sco1: found?.sco1 ?? none, sco2: found?.sco2 ?? none, sco3: found?.sco3 ?? none, ...replaced && customerDiscounts(header) };
}

/** The discounts that the customer gets on every row, if there are any. */
export function customerDiscounts({ r_sco1, r_sco2, r_sco3 }: DocumentHeader): Partial<Omit<ColourPrice, 'prezzo'>> {
  const [sco1, sco2, sco3] = [percent(r_sco1), percent(r_sco2), percent(r_sco3)];
  return [sco1, sco2, sco3].some(Number) ? { sco1, sco2, sco3 } : {};
}
