// How a unit of an article is converted to another one.
import type { Amount } from '#base/amount.ts';
import { getCodiceDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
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
