// The prices of an article on another day.
import { big, rounded, type Amount } from '#base/amount.ts';
import { step } from '#base/failure.ts';
import { customerListPrice, listPrice, ownPrice } from '#articles/query/sources.ts';
import { priceContext } from '#catalogue/price-context.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ListiniArtRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { documentHeader } from '../header.ts';
import type { Repriced } from '../rules/row-prices.ts';

interface Wanted {
  readonly article: string;
  /** Without a colour the price of the article itself counts. */
  readonly colour?: string | null | undefined;
  readonly date: number;
}

type Found = Pick<ListiniArtRow, 'prezzo' | 'valore_2' | 'sco1' | 'sco2' | 'sco3'>;

/** The price that is valid on a day: that of the customer alone or, if there is none, that of a price list. The lists are searched as for new rows. */
async function priceOn(db: Sql, { article, colour, date }: Wanted): Promise<Found | undefined> {
  const valid = { date, condition: sql`p.id_colore IS ${colour || null}` };
  const [found] = await step('LISTINI', db.select<Found>(sql`
    SELECT prezzo, valore_2, sco1, sco2, sco3 FROM listini_art WHERE id = (
      SELECT coalesce(${ownPrice(valid)}, ${listPrice(documentHeader.value!.listDoc, valid)}, ${customerListPrice(valid)}, ${listPrice(priceContext.value.list, valid)})
      FROM articoli a WHERE a.id_articolo = ${article} AND a.id_az_mrv = ${getIdDitta()} LIMIT 1)`));
  return found;
}

const none = rounded(big(0));

/** Finds what a plain row costs on a day. Without a price nothing is sold then. */
export async function idO_ricalcolaPrezzoRigaNoTC(db: Sql, wanted: Wanted): Promise<Repriced> {
  const found = await priceOn(db, wanted);
  return { unitario: found?.prezzo ?? null, unitario2: found?.valore_2 ?? null, p1: found?.sco1 ?? none, p2: found?.sco2 ?? none, p3: found?.sco3 ?? none };
}

interface ColourPrice { readonly prezzo: Amount | null; readonly sco1: Amount; readonly sco2: Amount; readonly sco3: Amount }

/** Finds what a colour costs on a day. */
export async function idO_RicalcolaPrezzo(db: Sql, wanted: Wanted): Promise<ColourPrice> {
  const { unitario: prezzo, p1: sco1, p2: sco2, p3: sco3 } = await idO_ricalcolaPrezzoRigaNoTC(db, wanted);
  return { prezzo, sco1, sco2, sco3 };
}
