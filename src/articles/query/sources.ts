// Where the price of an article can come from. Each function here is a part of a statement that reads the article as `a`; it finds the id of one row.
import { getIdDitta, setting } from '#core/company/company.ts';
import { datiSog } from '#contacts/subject.ts';
import { sql, type Query } from '#database/sql.ts';
import type { PriceContext } from '../priced-article.ts';
import { validAt } from './matrix.ts';

/** The prices that may count. */
export interface Valid {
  /** The time when they must be valid. */
  readonly date: number;
  /** A condition for the division that they belong to. */
  readonly division?: Query;
}

/** The time whose prices a document has. */
export const priceDate = ({ tp_d_listino, dt_cons, dt_ord }: PriceContext): number => (tp_d_listino === 'C' && dt_cons) || dt_ord;

/** The row of `listini_art` that counts: the latest, without a colour if there is one, and in the unit of sale. */
const price = ({ date, division = sql`TRUE` }: Valid, condition: Query, order = sql``): Query => sql`(
  SELECT p.id FROM listini_art p
  WHERE p.id_articolo = a.id_articolo AND p.id_az_mrv = a.id_az_mrv AND ${date} BETWEEN p.dt_inizio AND p.dt_fine AND ${division} AND ${condition}
  ORDER BY ${order} p.dt_inizio DESC, p.id_colore IS NOT NULL, p.cod_um IS NOT a.um_v, p.id DESC LIMIT 1)`;

/** A price that was agreed with a customer. */
export const ownPrice = (customer: string | null, valid: Valid): Query => price(valid, sql`p.id_soggetto = ${customer} AND p.id_listino IS NULL`);

/** The price in a list. */
export const listPrice = (list: string | null, valid: Valid): Query => price(valid, sql`p.id_soggetto IS NULL AND p.id_listino = ${list}`);

/** The price in the first of the customer's lists that has one. A list for everybody comes before them, unless it is among them. */
export function customerListPrice(customer: string | null, valid: Valid, forEverybody = ''): Query {
  const place = sql`(SELECT min(progressivo) FROM sog_listini l
    WHERE l.id_soggetto = ${customer} AND l.id_az_mrv = a.id_az_mrv AND l.progressivo <> 0 AND l.id_listino = p.id_listino)`;
  return price(valid, sql`p.id_soggetto IS NULL AND (${place} IS NOT NULL OR p.id_listino = ${forEverybody})`, sql`${place},`);
}

/**
 * The row of the customer's last back-office document with this article. ERP ids are numbers, though they are stored as texts. The search begins with the
 * documents of the customer, because other customers may buy the article every day.
 */
export const lastSale = (customer: string | null, since = 0): Query => sql`(
  SELECT r.id_rigo_app FROM documenti d CROSS JOIN documenti_r r ON r.id_testa_app = d.id_app
  WHERE d.id_ditta = ${getIdDitta()} AND d.id_sogg = ${customer} AND d.id_doc_erp <> '' AND d.dt_ord > ${since} AND r.id_articolo = a.id_articolo AND r.tipo_r = 'A'
  ORDER BY CAST(d.id_doc_erp AS INTEGER) DESC, d.dt_ord DESC, d.id_app DESC, r.id_rigo_app DESC LIMIT 1)`;

/** Discounts for the class of the article and that of the subject, which replace those of the price list `std`. */
export const classDiscounts = (date: number): Query => sql`(
  SELECT rowid FROM tab_scm
  WHERE ditta = a.id_az_mrv AND id_tab_scm IS NULL AND id_cat_sog_t = ${datiSog.value?.ctsc ?? ''} AND id_cat_art_t = a.ctsc AND ${validAt(date)}
    AND (ifnull(id_listino_base, 0) = 0 OR id_listino_base = std.id_listino)
  ORDER BY ordinamento, data_ini DESC, rowid LIMIT 1)`;

/** In some companies an article can only be ordered in the seasons of its colours. */
export const ofSeason = ({ cod_ese_stag }: PriceContext): Query => (setting('ALTCO') === 'S' ? sql`AND EXISTS (
  SELECT 1 FROM art_colori c WHERE c.id_articolo = a.id_articolo AND c.id_az_mrv = a.id_az_mrv AND c.cod_esercizio = ${cod_ese_stag})` : sql``);
