// The prices of an article on another day.
import { big, rounded, type Amount } from '#base/amount.ts';
import { step } from '#base/failure.ts';
import { priceContext } from '#catalogue/price-context.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ListiniArtRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import type { Repriced } from '../rules/row-prices.ts';

interface Wanted {
  readonly article: string;
  /** Without a colour the price of the article itself counts. */
  readonly colour?: string | null | undefined;
  readonly date: number;
}

type Found = Pick<ListiniArtRow, 'prezzo' | 'valore_2' | 'sco1' | 'sco2' | 'sco3'>;

/** The price that is valid on a day: that of the customer alone or, if there is none, that of its first list. */
async function priceOn(db: Sql, { article, colour, date }: Wanted): Promise<Found | undefined> {
  const { customer, list } = priceContext.value;
  const valid = (source: Query): Query => sql`
    id_az_mrv = ${getIdDitta()} AND id_articolo = ${article} AND ${source} AND ${date} BETWEEN dt_inizio AND dt_fine AND id_colore IS ${colour || null}`;
  const [found] = await step('LISTINI', db.select<Found>(sql`
    SELECT prezzo, valore_2, sco1, sco2, sco3 FROM listini_art
    WHERE ${valid(sql`id_soggetto = ${customer} AND id_listino IS NULL`)} OR ${valid(sql`id_listino = ${list} AND id_soggetto IS NULL`)}
    ORDER BY id_soggetto IS NULL, dt_inizio DESC, id DESC LIMIT 1`));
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
