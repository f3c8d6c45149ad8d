// The list of articles that are added to a document, with their prices for the customer.
import { getIdDitta, setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import type { PriceContext, PricedArticle } from '../priced-article.ts';
import { priced } from './priced.ts';
import { inSeason, page, wanted, type Search } from './search.ts';
import { customerListPrice, daysAgo, lastSale, listPrice, nothing, ownPrice, priceDate, type Valid } from './sources.ts';

export interface ArticleSearch extends Search, Prices {
  /** Whether a document has them already. Then it doesn't matter in which season they are sold. */
  readonly ordered?: boolean;
}

interface Prices {
  /** The document that they are for, or what stands in for it. */
  readonly document: PriceContext;
  /** Whether promotional prices count. */
  readonly promotion?: boolean;
  /** The division whose prices count. Without it those of no division do. */
  readonly division?: number | null;
  /** The local id of a document whose prices count more than all price lists, as those of an agreement do. */
  readonly agreement?: number | null;
  /** Whether spare parts are searched, which may have a price list of their own. */
  readonly spareParts?: boolean;
}

/** Reads a page of the current company's articles, with the prices that they have in a document. */
export const idArt_estrazioneArticoli = (db: Sql, { ordered, ...search }: ArticleSearch): Promise<PricedArticle[]> =>
  pricedFor(db, { ...search, date: priceDate(search.document) }, sql`SELECT a.id FROM articoli a WHERE ${wanted(search, search.document)} AND ${ordered ? sql`TRUE` : inSeason(search.document)} ${page(search)}`);

/** Finds an article with its usual price for a unit on a day, also if it is no longer sold. The rows of the document don't matter. */
export async function articleOn(db: Sql, document: PriceContext, { article, ...wanted }: { readonly article: string } & Pick<Valid, 'date' | 'unit'>): Promise<PricedArticle | undefined> {
  const [found] = await pricedFor(db, { document: { ...document, id_app: null }, policy: '', ...wanted }, sql`
    SELECT a.id FROM articoli a WHERE a.id_articolo = ${article} AND a.id_az_mrv = ${getIdDitta()}`);
  return found;
}

function pricedFor(
  db: Sql, { document, promotion = false, division, agreement, spareParts, policy = document.AHUPV, date, unit }: Prices & Pick<Valid, 'date' | 'unit'> & { readonly policy?: string },
  page: Query,
): Promise<PricedArticle[]> {
  const { buyer } = document;
  const valid = { buyer, date, unit, condition: division ? sql`p.id_divisione = ${division}` : sql`ifnull(p.id_divisione, '') = ''` };
  return priced(db, {
    buyer, document, date, page,
    agreed: agreement ? sql`(SELECT max(id_rigo_app) FROM documenti_r WHERE id_testa_app = ${agreement} AND id_articolo = a.id_articolo)` : nothing,
    prices: [ownPrice(valid), listPrice(document.listDoc, valid), customerListPrice(valid, spareParts ? setting('LSDEF') : '')],
    promotion: listPrice(document.LPROM, valid),
    sale: lastSale(buyer, document.AHUPV, daysAgo(Number(setting('DAPPD')))),
    terms: { promotion, policy },
  });
}
