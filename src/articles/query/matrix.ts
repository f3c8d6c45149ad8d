// The discount matrix: what customers of a category get on articles of a category.
import { dayOf } from '#base/dates.ts';
import { step } from '#base/failure.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { TabScmRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import type { PriceContext } from '../priced-article.ts';
import { categoriesOf, type CategoryRule } from '../rules/categories.ts';
import type { MatrixDiscounts } from '../rules/price.ts';

/** The classes of an article or a customer with their values, as a JSON list. */
export const classesOf = (area: 'art' | 'sog', id: Query | string): Query => sql`(
  SELECT json_group_array(cod_cls || '=' || id_classif) FROM attributi WHERE area = ${area} AND id_oggetto = ${id} AND id_az_mrv = ${getIdDitta()})`;

/** Finds the categories of a customer in the current company. A company that no longer uses the matrix has none. */
export async function idArt_estraiGruppiCategorieSog(db: Sql, customer: string | null): Promise<string[]> {
  if (!customer || setting('CASCM') !== 'S') return [];
  const company = getIdDitta();
  const rules = await step('SCMSOG', db.select<CategoryRule>(sql`
    SELECT id_cat_sog_t AS category, cod_tpcls AS type, id_classif AS value FROM cat_sog_r WHERE ditta = ${company}`));
  const [found] = await step('SCMSOG', db.select<{ code: string | null; list: string | null; classes: string }>(sql`SELECT
    (SELECT cod_sog FROM anasog WHERE tipo = 'S' AND id_az_mrv = ${company} AND id_sogg = ${customer}) AS code,
    (SELECT id_listino FROM sog_listini WHERE id_az_mrv = ${company} AND id_soggetto = ${customer} AND progressivo <> 0 ORDER BY progressivo DESC LIMIT 1) AS list,
    ${classesOf('sog', customer)} AS classes`));
  const { code, list, classes } = found!;
  return [...categoriesOf(rules, new Set([...JSON.parse(classes) as string[], `LIS=${list}`]), code ?? '')];
}

/** What the matrix has for a customer. */
interface Matrix {
  readonly rules: readonly CategoryRule[];
  readonly discounts: readonly (MatrixDiscounts & Pick<TabScmRow, 'id_cat_art_t'>)[];
}

/** By the customer's categories: the matrix is read once for each document. */
const matrices = new WeakMap<readonly string[], Matrix>();

/** Reads the present discounts of customers in these categories. */
export async function matrixFor(db: Sql, categories: readonly string[]): Promise<Matrix> {
  const known = matrices.get(categories);
  if (known) return known;
  const company = getIdDitta();
  const matrix: Matrix = {
    rules: await step('SCMART', db.select(sql`SELECT id_cat_art_t AS category, cod_tpcls AS type, id_classif AS value FROM cat_art_r WHERE ditta = ${company}`)),
    discounts: await step('SCMART', db.select(sql`
      SELECT id_cat_art_t, sco1, sco2, sco3, id_listino_base FROM tab_scm
      WHERE ditta = ${company} AND id_tab_scm IS NOT NULL AND id_cat_sog_t IN ${oneOf(categories)} AND ${validAt(Date.now())} ORDER BY ordinamento, rowid`)),
  };
  matrices.set(categories, matrix);
  return matrix;
}

/** Whether a row of the matrix is valid at a time. */
export const validAt = (time: number): Query => contains(time, sql`data_ini`, sql`data_fin`);

/** Whether a time is within a period. Its last day counts until midnight; without a beginning or an end it always was or will be. */
export const contains = (time: number, from: Query, to: Query): Query => sql`ifnull(${from}, 0) <= ${time} AND (ifnull(${to}, 0) = 0 OR ${to} >= ${dayOf(time)})`;

/** The discounts of an article with these classes. */
export function discountsOf({ rules, discounts }: Matrix, classes: string): MatrixDiscounts[] {
  const categories = categoriesOf(rules, new Set(JSON.parse(classes) as string[]));
  return discounts.filter(({ id_cat_art_t }) => categories.has(id_cat_art_t!));
}

/** Reads the discounts of an article in a document. */
export async function matrixDiscounts(db: Sql, { cat_sog }: Pick<PriceContext, 'cat_sog'>, article: string): Promise<MatrixDiscounts[]> {
  if (!cat_sog.length) return [];
  const [found] = await db.select<{ classes: string }>(sql`SELECT ${classesOf('art', article)} AS classes`);
  return discountsOf(await matrixFor(db, cat_sog), found!.classes);
}
