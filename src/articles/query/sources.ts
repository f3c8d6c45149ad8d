// Where the price of an article can come from. Each function here is a part of a statement that reads the article as `a`; it finds the id of one row.
import { dayOf } from '#base/dates.ts';
import { getIdDitta } from '#core/company/company.ts';
import { sql, type Query } from '#database/sql.ts';
import { isPricedAtDelivery } from '#documents/rules/features.ts';
import type { Buyer } from '../buyer.ts';
import type { PriceContext } from '../priced-article.ts';
import { contains, validAt } from './matrix.ts';

/** No row. */
export const nothing = sql`NULL`;

const DAY = 86_400_000;

/** The earliest time that counts if only so many days do; with 0 days all times count. */
export const daysAgo = (days: number): number => days && Date.now() - days * DAY;

/** The prices that may count. */
export interface Valid {
  readonly buyer: Buyer;
  /** The time when they must be valid. */
  readonly date: number;
  /** A condition for the division that they are for. */
  readonly condition?: Query;
  /** The colour that they are for. One for this colour comes before one for all. Without it every price counts. */
  readonly colour?: Query | undefined;
  /** The unit that they should be for, if not that of sale. */
  readonly unit?: string | null | undefined;
}

/** The time whose prices new rows of a document have. Some documents have those of the delivery, which is not before today. */
export const priceDate = (document: PriceContext): number =>
  (isPricedAtDelivery(document) && document.dt_cons ? Math.max(document.dt_cons, dayOf(Date.now())) : document.dt_ord);

/** Whether a unit is another one than the wanted one. Prices and rows that name no unit are for every one. */
const isOther = (unit: Query, wanted: Query | string): Query => sql`ifnull(${unit} <> '' AND ${unit} <> ${wanted}, 0)`;

/** Whether a row of a document is counted in another unit than that of sale. Then its price can't be used for the article. */
export const isOtherUnit = isOther(sql`r.cod_um`, sql`a.um_v`);

/** Whether the goods of a row were given away. Nobody has paid its price. */
export const isGift = sql`ifnull(r.tp_movimento, '') IN ('O', 'B')`;

/**
 * The row of `listini_art` that counts: one with the lowest place. If there are several, one for the wanted unit; of these the one that began last; and of those that
 * began together the one without a colour. So a price without an end counts until another one follows. On phones SQLite doesn't know the article in ORDER BY, so an
 * inner query compares the price with it.
 */
const price = ({ date, condition = sql`TRUE`, colour, unit }: Omit<Valid, 'buyer'>, source: Query, place = sql`0`): Query => sql`(
  SELECT id FROM (
    SELECT p.id, ${place} AS place, p.dt_inizio, p.id_colore IS NOT NULL AS is_coloured, ${isOther(sql`p.cod_um`, unit || sql`a.um_v`)} AS is_other_unit FROM listini_art p
    WHERE p.id_articolo = a.id_articolo AND p.id_az_mrv = a.id_az_mrv AND ${contains(date, sql`p.dt_inizio`, sql`p.dt_fine`)}
      AND ${colour ? sql`ifnull(p.id_colore, ${colour}) = ${colour}` : sql`TRUE`} AND ${condition} AND ${source})
  ORDER BY place, ${colour ? sql`is_coloured DESC,` : sql``} is_other_unit, dt_inizio DESC, is_coloured, id DESC LIMIT 1)`;

/** A price that was agreed with the customer. */
export const ownPrice = (valid: Valid): Query => price(valid, sql`p.id_soggetto = ${valid.buyer.customer} AND p.id_listino IS NULL`);

/** The price in a list. */
export const listPrice = (list: string | null, valid: Omit<Valid, 'buyer'>): Query => price(valid, sql`p.id_soggetto IS NULL AND p.id_listino = ${list}`);

/** The price in the first of the customer's lists that has one. A list for everybody has no place among them, and so comes first, unless it is one of them. */
export function customerListPrice(valid: Valid, forEverybody = ''): Query {
  const place = sql`(SELECT min(progressivo) FROM sog_listini l
    WHERE l.id_soggetto = ${valid.buyer.customer} AND l.id_az_mrv = a.id_az_mrv AND l.progressivo <> 0 AND l.id_listino = p.id_listino)`;
  return price(valid, sql`p.id_soggetto IS NULL AND (${place} IS NOT NULL OR p.id_listino = ${forEverybody})`, place);
}

/** The row of the customer's last back-office document with this article, if the policy asks for it. */
export const lastSale = (buyer: Buyer, policy = '', since = 0): Query => lastOf(policy, sales(buyer, since));

/** The same for a colour of one article. Its sales are read once for all colours: the customer may have thousands of documents. */
export const lastSaleInColour = (buyer: Buyer, policy: string, since: number, { article, colour }: { readonly article: string; readonly colour: Query }): Query => lastOf(policy, sql`
  WITH sales AS MATERIALIZED (${sales(buyer, since, sql`articoli a CROSS JOIN`)} AND a.id_articolo = ${article} AND a.id_az_mrv = ${getIdDitta()})
  SELECT * FROM sales WHERE id_colore = ${colour}`);

/** The search begins with the documents of the customer, because other customers may buy the article every day. */
const sales = ({ customer }: Buyer, since: number, article = sql``): Query => sql`
  SELECT r.id_rigo_app, r.id_colore, CAST(d.id_doc_erp AS INTEGER) AS erp, d.dt_ord, d.id_app, ${isOtherUnit} AS is_other_unit
  FROM ${article} documenti d CROSS JOIN documenti_r r ON r.id_testa_app = d.id_app
  WHERE d.id_ditta = ${getIdDitta()} AND d.id_sogg = ${customer} AND d.id_doc_erp <> '' AND d.dt_ord > ${since} AND r.id_articolo = a.id_articolo AND r.tipo_r = 'A'
    AND NOT ${isGift}`;

/** ERP ids are numbers, though they are stored as texts. */
const lastOf = (policy: string, rows: Query): Query => (/[SC]/.test(policy) ? sql`(
  SELECT id_rigo_app FROM (${rows}) ORDER BY erp DESC, dt_ord DESC, id_app DESC, is_other_unit, id_rigo_app DESC LIMIT 1)` : nothing);

/** Discounts for the class of the article and that of the buyer, which replace those of the price list `std`. */
export const classDiscounts = ({ ctsc }: Buyer, date: number): Query => sql`(
  SELECT rowid FROM tab_scm
  WHERE ditta = a.id_az_mrv AND id_tab_scm IS NULL AND id_cat_sog_t = ${ctsc} AND id_cat_art_t = a.ctsc AND ${validAt(date)}
    AND (ifnull(id_listino_base, 0) = 0 OR id_listino_base = std.id_listino)
  ORDER BY ordinamento, data_ini DESC, rowid LIMIT 1)`;
