// What a catalogue says about its articles.
import type { PricedArticle } from '#articles/priced-article.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { shownValues, type ShownValue } from './rules/shown-values.ts';

/** The values of an article that its catalogue shows in the details. Without a catalogue there are none. */
export async function valuesOf(db: Sql, { id_articolo, catalogue }: PricedArticle): Promise<ShownValue[]> {
  const definitions = catalogue?.details ?? [];
  if (definitions.length === 0) return [];
  return shownValues(definitions, await db.select(sql`
    SELECT * FROM attributi
    WHERE id_az_mrv = ${getIdDitta()} AND area = 'art' AND id_oggetto = ${id_articolo} AND cod_cls IN ${oneOf(definitions.map(({ cdt }) => cdt))}
      AND (ifnull(tipo_cnd, '') NOT IN ('M', 'V') OR ifnull(id_classif_p, '') <> '') -- without a parent it is the class itself
    ORDER BY rowid`));
}
