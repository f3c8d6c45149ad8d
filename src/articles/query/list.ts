// The list of articles that are added to a document, with their prices for the customer.
import { priceContext } from '#catalogue/price-context.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import type { PriceContext, PricedArticle } from '../priced-article.ts';
import { DAY, order, priced, shown } from './priced.ts';
import { customerListPrice, lastSale, listPrice, ofSeason, ownPrice, priceDate } from './sources.ts';
import { isAvailable } from './stock.ts';

export interface ArticleSearch {
  /** The document in progress, or what stands in for it. */
  readonly document: PriceContext;
  /** A part of the code or of the name. */
  readonly search?: string;
  /** Only articles with these ids: those that pass the filter of classes, or `sql`${id}`` for a single one. */
  readonly ids?: Query | undefined;
  /** Whether only articles are wanted that are available according to the stored stock. */
  readonly onlyAvailable?: boolean;
  /** Whether promotional prices count. */
  readonly promotion?: boolean;
  /** The division whose prices count, or those without one. */
  readonly division?: number | null;
  /** The local id of a document whose prices count more than the lists, as those of an agreement do. */
  readonly agreement?: number | null;
  /** Whether spare parts are searched, which may have a price list of their own. */
  readonly spareParts?: boolean;
  readonly offset?: number;
  readonly limit?: number;
}

/** Reads a page of the current company's articles, with the prices of the customer in `priceContext`. */
export async function idArt_estrazioneArticoli(db: Sql, {
  document, search, ids, onlyAvailable, promotion = false, division, agreement, spareParts, offset = 0, limit = 30,
}: ArticleSearch): Promise<PricedArticle[]> {
  const { customer } = priceContext.value;
  const date = priceDate(document);
  const valid = { date, division: division ? sql`p.id_divisione = ${division}` : sql`ifnull(p.id_divisione, '') = ''` };
  const history = Number(setting('DAPPD')) * DAY;
  return priced(db, {
    document, date,
    page: sql`
      SELECT a.id FROM articoli a
      WHERE ${shown(search)} ${ids ? sql`AND a.id_articolo IN (${ids})` : sql``} ${onlyAvailable ? sql`AND ${isAvailable(document)}` : sql``} ${ofSeason(document)}
      ORDER BY ${order()} LIMIT ${limit} OFFSET ${offset}`,
    agreed: agreement ? sql`(SELECT max(id_rigo_app) FROM documenti_r WHERE id_testa_app = ${agreement} AND id_articolo = a.id_articolo)` : undefined,
    prices: [ownPrice(customer, valid), listPrice(document.listDoc, valid), customerListPrice(customer, valid, spareParts ? setting('LSDEF') : '')],
    promotion: listPrice(document.LPROM, valid),
    sale: /[SC]/.test(document.AHUPV) ? lastSale(customer, history && Date.now() - history) : undefined,
    terms: { promotion },
  });
}
