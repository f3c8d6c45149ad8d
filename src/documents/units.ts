// How the quantities of an article are counted: its second unit and its packagings.
import type { Amount } from '#base/amount.ts';
import { getCodiceDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ConfezioniRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';

export interface Conversion {
  /** "*": the quantity in the second unit is that in the first one times the coefficient. "/": divided by it. */
  readonly operatore: '*' | '/';
  readonly coeff: Amount;
}

/** The row of `art_conv_um` that converts from a unit to another one, as a part of a statement. The last one counts that has only a factor or only a divisor. */
export const conversionRow = (article: string | Query, from: string | Query, to: string | Query): Query => sql`(
  SELECT rowid FROM art_conv_um
  WHERE cod_ditta = ${getCodiceDitta()} AND id_articolo = ${article} AND um_da = ${from} AND um_a = ${to} AND 1 IN (divisore, moltiplicatore)
  ORDER BY rowid DESC LIMIT 1)`;

/** The columns of a conversion, from the row `u`. */
export const conversionColumns = sql`iif(u.divisore = 1, '*', '/') AS operatore, iif(u.divisore = 1, u.moltiplicatore, u.divisore) AS coeff`;

/** Finds how a unit of an article is converted to another one. */
export const idO_getDatiConversioneUM = async (db: Sql, article: string, from: string, to: string): Promise<Conversion | undefined> =>
  (await db.select<Conversion>(sql`SELECT ${conversionColumns} FROM art_conv_um u WHERE u.rowid = ${conversionRow(article, from, to)}`))[0];

/** Whose packagings are wanted. */
export interface PackagingTerms {
  readonly customer: string | null;
  /** "ART" if packagings belong to articles. */
  readonly TRECONF: string;
  /** The movement that they must be for, if any. */
  readonly tp_art_conf: string;
}

/** The company's packagings that belong to no article. */
const general = sql`tp_conf = 'Generica'`;

/** The packagings of an article, as a statement: the default first, then the customer's own. */
export function packagings(article: string | Query, { customer, TRECONF, tp_art_conf }: PackagingTerms): Query {
  const movement = tp_art_conf ? sql`AND tp_um_mov = ${tp_art_conf}` : sql``;
  const own = sql`tp_conf = 'Specifica' AND id_articolo = ${article} AND ifnull(id_soggetto, 0) IN (0, '', CAST(${customer} AS INTEGER)) ${movement}`;
  return sql`
    SELECT * FROM confezioni WHERE cod_ditta = ${getCodiceDitta()} AND ${TRECONF.includes('ART') ? own : general}
    ORDER BY sn_default IS NOT 'S', ifnull(id_soggetto, 0) IN (0, ''), cod_conf`;
}

/** The packagings that an article can be ordered in. */
export const idO_getDatiConfezioni = (db: Sql, article: string, terms: PackagingTerms): Promise<ConfezioniRow[]> => db.select(packagings(article, terms));
