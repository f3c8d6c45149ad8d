// What the customer of a document has bought lately, and what it costs now.
import { getIdDitta, setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import type { DocumentHeader } from '#documents/header.ts';
import type { PriceContext, PricedArticle } from '../priced-article.ts';
import { priced } from './priced.ts';
import { inSeason, page, wanted, type Search } from './search.ts';
import { customerListPrice, daysAgo, isGift, isOtherUnit, listPrice, ownPrice, priceDate } from './sources.ts';

export interface RecentSearch extends Search {
  readonly document: PriceContext & Pick<DocumentHeader, 'id_sogg' | 'id_dest' | 'FCDOC'>;
  /** How many days ago the last purchase may be. Without it, or with 0, the company decides. */
  readonly days?: number;
  /** Whether promotional prices count. */
  readonly promotion?: boolean;
}

/** Reads a page of the articles in the customer's back-office documents. For a document with a consignee only its purchases count. */
export function idA_elaboraArticoliRecenti(db: Sql, { document, days, promotion = false, ...search }: RecentSearch): Promise<PricedArticle[]> {
  const { buyer } = document;
  const date = priceDate(document);
  const since = daysAgo(days || Number(setting('DAPPD')));
  return priced(db, {
    buyer, document, date,
    page: sql`
      SELECT a.id, qta_righe_tot, qta_rigo, last_id_rigo_app, id_app, nr_doc_erp, cod_doc, dt_ord, ${since} AS since
      FROM ${bought(document)} JOIN ${lastPurchases(document.id_sogg, since)} USING (article)
      CROSS JOIN articoli a ON a.id_articolo = article -- SQLite must not begin with all articles
      WHERE ${wanted(search, document)} AND ${inSeason(document)} ${page(search)}`,
    prices: [ownPrice({ buyer, date }), listPrice(document.listDoc, { date }), customerListPrice({ buyer, date })],
    promotion: listPrice(document.LPROM, { date }),
    sale: sql`page.last_id_rigo_app`,
    terms: { promotion },
  });
}

/** The articles of the documents that are like this one, with their quantities. */
const bought = ({ id_sogg, id_dest, FCDOC }: RecentSearch['document']): Query => sql`(
  SELECT r.id_articolo AS article, round(sum(r.qta), 6) AS qta_righe_tot FROM documenti d JOIN documenti_r r ON r.id_testa_app = d.id_app
  WHERE d.id_ditta = ${getIdDitta()} AND d.id_sogg = ${id_sogg} AND trim(d.id_doc_erp) <> '' AND d.cod_doc IN ${oneOf(FCDOC.split(',').map((code) => code.trim()))}
    AND trim(ifnull(d.id_dest, '')) = ${id_dest && id_dest !== '-1' ? id_dest : ''}
  GROUP BY r.id_articolo)`;

/** The last purchase of each article in the current company, whatever the document: its highest price, if possible in the unit of sale, and the quantity of all its rows. */
const lastPurchases = (customer: string | null, since: number): Query => sql`(
  SELECT article, last_id_rigo_app, qta_rigo, id_app, nr_doc_erp, cod_doc, dt_ord FROM (
    SELECT r.id_articolo AS article, r.id_rigo_app AS last_id_rigo_app, d.id_app, d.nr_doc_erp, d.cod_doc, d.dt_ord,
      round(sum(r.qta) OVER (PARTITION BY r.id_articolo, d.id_app), 6) AS qta_rigo,
      row_number() OVER (PARTITION BY r.id_articolo ORDER BY ${isGift}, CAST(d.id_doc_erp AS INTEGER) DESC, d.dt_ord DESC, d.id_app DESC, ${isOtherUnit}, r.unitario DESC, r.id_rigo_app DESC) AS place
    FROM documenti d JOIN documenti_r r ON r.id_testa_app = d.id_app LEFT JOIN articoli a ON a.id_articolo = r.id_articolo AND a.id_az_mrv = ${getIdDitta()}
    WHERE d.id_ditta = ${getIdDitta()} AND d.id_sogg = ${customer} AND trim(d.id_doc_erp) <> '' AND d.dt_ord > ${since} AND r.tipo_r = 'A')
  WHERE place = 1)`;
