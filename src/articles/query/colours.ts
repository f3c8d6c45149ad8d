// What an article costs in its colours.
import { getIdDitta, setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { PriceContext, PricedArticle } from '../priced-article.ts';
import { priced } from './priced.ts';
import { customerListPrice, daysAgo, lastSaleInColour, listPrice, nothing, ownPrice, priceDate, type Valid } from './sources.ts';

export interface PricedColour extends PricedArticle { readonly id_colore: string }

type Listed = Pick<PricedArticle, 'id_articolo' | 'promo_attiva' | 'catalogue' | 'since'>;

/** Finds what a listed article costs in some colours. If a colour is in no promotion or was never sold, the price lists count for it. */
export const pricedColours = (db: Sql, document: PriceContext, listed: Listed, colours: readonly string[]): Promise<PricedColour[]> =>
  coloursOn(db, document, { article: listed.id_articolo, colours, date: priceDate(document), listed });

interface Wanted extends Pick<Valid, 'date' | 'unit'> {
  readonly article: string;
  readonly colours: readonly string[];
  /** Without it neither a promotion nor the last sale counts. */
  readonly listed?: Listed;
}

/** Finds what an article costs in some colours for a unit on a day, also if they are no longer sold. */
export async function coloursOn(db: Sql, document: PriceContext, { article, colours, listed, date, unit }: Wanted): Promise<PricedColour[]> {
  const { buyer, listDoc, LPROM, AHUPV } = document;
  const colour = sql`page.id_colore`;
  const since = listed?.since ?? (listed?.catalogue ? 0 : daysAgo(Number(setting('DAPPD'))));
  const valid = { buyer, date, unit, colour, condition: sql`ifnull(p.id_divisione, '') = ''` };
  return await priced(db, {
    buyer, document: { ...document, id_app: null }, date,
    page: sql`
      SELECT a.id, value AS id_colore FROM articoli a JOIN json_each(${JSON.stringify(colours)}) WHERE a.id_articolo = ${article} AND a.id_az_mrv = ${getIdDitta()}`,
    prices: [ownPrice(valid), listPrice(listDoc, valid), customerListPrice(valid)],
    promotion: listed ? listPrice(LPROM, valid) : nothing,
    sale: listed ? lastSaleInColour(buyer, AHUPV, since, { article, colour }) : nothing,
    terms: { policy: listed ? `${AHUPV}L` : '', promotion: listed?.promo_attiva ?? false, presentDiscounts: listed?.catalogue !== undefined },
  }) as PricedColour[];
}
