// What an article costs in its colours.
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { Candidates, PriceContext, PricedArticle } from '../priced-article.ts';
import { priced } from './priced.ts';
import { customerListPrice, listPrice, nothing, ownPrice, priceDate, type Valid } from './sources.ts';

export interface PricedColour extends PricedArticle { readonly id_colore: string }

/** An article with the promotion and the last sale that a list has found for it. */
type Listed = Pick<PricedArticle, 'id_articolo' | 'promo_attiva' | 'catalogue'> & Partial<Candidates>;

/** Finds what a listed article costs in some colours. A promotion and the last sale are the same for all of them. If it was never sold, the price lists count. */
export const pricedColours = (db: Sql, document: PriceContext, listed: Listed, colours: readonly string[]): Promise<PricedColour[]> =>
  inColours(db, document, { article: listed.id_articolo, colours, date: priceDate(document), listed });

/** Finds the usual price of an article in a colour for a unit on a day, also if it is no longer sold. */
export async function colourOn(
  db: Sql, document: PriceContext, { colour, ...wanted }: { readonly article: string; readonly colour: string } & Pick<Valid, 'date' | 'unit'>,
): Promise<PricedColour | undefined> {
  const [found] = await inColours(db, document, { colours: [colour], ...wanted });
  return found;
}

interface Wanted extends Pick<Valid, 'date' | 'unit'> {
  readonly article: string;
  readonly colours: readonly string[];
  readonly listed?: Listed;
}

async function inColours(db: Sql, document: PriceContext, { article, colours, listed, date, unit }: Wanted): Promise<PricedColour[]> {
  const { buyer, listDoc, AHUPV } = document;
  const valid = { buyer, date, unit, colour: sql`page.id_colore`, condition: sql`ifnull(p.id_divisione, '') = ''` };
  return await priced(db, {
    buyer, document: { ...document, id_app: null }, date,
    page: sql`
      SELECT a.id, value AS id_colore FROM articoli a JOIN json_each(${JSON.stringify(colours)}) WHERE a.id_articolo = ${article} AND a.id_az_mrv = ${getIdDitta()}`,
    prices: [ownPrice(valid), listPrice(listDoc, valid), customerListPrice(valid)], sale: nothing,
    known: listed && Object.fromEntries(Object.entries(listed).filter(([name]) => /_promo$|_upv$|^upv_/.test(name))),
    terms: { policy: listed ? `${AHUPV}L` : '', promotion: listed?.promo_attiva ?? false, presentDiscounts: listed?.catalogue !== undefined },
  }) as PricedColour[];
}
