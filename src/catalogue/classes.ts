// The classes by which the articles of a catalogue can be filtered.
import { isKind, type FilterClass } from '#core/classes/choices.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import type { Options } from '#ui/fields/select-field.ts';
import type { Catalogue } from './catalogue.ts';

export const classesOf = (db: Sql, catalogue: Catalogue): FilterClass[] => catalogue.filters.map(({ cdt: cod, tpcls, dlt, des }) => ({
  cod, tipo: isKind(tpcls) ? tpcls : undefined, title: dlt?.trim() || des?.trim() || '', options: catalogue.values.value[cod] ?? [], load: () => valuesOf(db, catalogue, cod), withZero: true,
}));

async function valuesOf(db: Sql, { root, values }: Catalogue, code: string): Promise<Options> {
  const read = values.value[code] ?? await readValues(db, root, code);
  values.value = { ...values.value, [code]: read };
  return read;
}

/** The values that articles of a catalogue have. The statement steps from one value to the next, and so doesn't read all articles. */
export async function readValues(db: Sql, root: number, code: string): Promise<Options> {
  const values = sql`FROM attributi v WHERE id_az_mrv = ${getIdDitta()} AND area = 'art' AND cod_cls = ${code}`;
  const after = (value: Query): Query => sql`(
    SELECT codice ${values} AND codice > ${value} AND EXISTS (SELECT 1 FROM catalogo_art c WHERE c.id_padre = ${root} AND c.id_articolo = v.id_oggetto)
    ORDER BY codice LIMIT 1)`;
  const rows = await db.select<{ codice: string; text: string }>(sql`
    WITH RECURSIVE found (value) AS (SELECT ${after(sql`''`)} UNION ALL SELECT ${after(sql`found.value`)} FROM found WHERE value IS NOT NULL)
    SELECT value AS codice, concat_ws(' - ', value, (SELECT descrizione ${values} AND codice = found.value LIMIT 1)) AS text
    FROM found WHERE value IS NOT NULL ORDER BY text`);
  return rows.map(({ codice, text }) => [codice, text]);
}
