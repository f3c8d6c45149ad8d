// Writes single rows of a document. Who changes an open document does so in `changeDocument`.
import { big, rounded, type Amount } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { insertOne, update, type NewRow } from '#database/insert.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';

type Row = NewRow<'documenti_r'>;

/** Changes a stored row, but only where it differs from what it was when it was opened. So it keeps whatever the user hasn't changed, also what no draft knows. */
export async function changeRow(db: Sql, id: number, row: Row, opened: Row): Promise<void> {
  const changes = Object.fromEntries(Object.entries(row).filter(([column, value]) => value !== opened[column as keyof Row]));
  requireFound(await update(db, 'documenti_r', { id_rigo_app: id, ...changes }, sql`id_rigo_app = ${id}`));
  if ('unitario' in changes) await db.run(sql`UPDATE documenti_r_tg SET unitario = 0 WHERE id_rigo_app = ${id}`); // its sizes cost what it does
}

/** Fails if a row that the user changes or deletes is no longer there: a download has replaced it since he opened it. */
export function requireFound(count: number): void {
  if (!count) throw new Failure(text('mob.Doc_ChangedMeanwhile'));
}

/** Deletes rows with their sizes, and returns how many there were. */
export async function deleteRows(db: Sql, ids: readonly number[]): Promise<number> {
  await db.run(sql`DELETE FROM documenti_r_tg WHERE id_rigo_app IN ${oneOf(ids)}`);
  return db.run(sql`DELETE FROM documenti_r WHERE id_rigo_app IN ${oneOf(ids)}`);
}

/** What two rows must have in common to become one. */
const same = [
  'id_colore', 'cod_um', 'cod_um2', 'unitario', 'p1', 'p2', 'p3', 'p4', 'p5', 'p6', 'id_iva', 'des_artsos', 'note', 'dt_consegna', 'tp_movimento', 'tp_prezzo', 'cod_dep',
] as const satisfies readonly (keyof DocumentiRRow)[];

/** Whether some goods are sold and others taken back. Added up, they would vanish. */
const isExchange = (quantities: readonly (Amount | null)[]): boolean => new Set(quantities.map((quantity) => Math.sign(Number(quantity))).filter(Boolean)).size > 1;

/**
 * Finds a row that a new one can be added to, because they differ only in their quantities. Packed rows stay apart, and so do goods that are sold and taken back: all
 * `quantities` of the new row count, also those of its sizes.
 */
export async function findSame(db: Sql, row: Row, quantities: readonly Amount[]): Promise<DocumentiRRow | undefined> {
  const rows = await db.select<DocumentiRRow & { readonly sizes: string }>(sql`
    SELECT *, (SELECT json_group_array(qta) FROM documenti_r_tg t WHERE t.id_rigo_app = r.id_rigo_app) AS sizes
    FROM documenti_r r WHERE id_testa_app = ${row.id_testa_app!} AND id_articolo = ${row.id_articolo!} ORDER BY id_rigo_app`);
  const plain = (value: Amount | string | number | null | undefined): string => JSON.stringify(value || ''); // an empty value may be null, "" or 0
  return rows.find((other) => !other.cod_conf && !other.qta_base && same.every((column) => plain(row[column]) === plain(other[column]))
    && !isExchange([...quantities, other.qta, ...JSON.parse(other.sizes) as Amount[]]));
}

/** Adds two quantities without the traces of floating point. */
export const plus = (one: Amount | null, other: Amount | null): Amount => rounded(big(one).plus(big(other)), 12);

interface SizeQuantity { readonly id_taglia: string; readonly qta: Amount }

/** Stores the quantity of a size in a row. With `added` it is added to what is there. */
export async function saveSize(db: Sql, row: number, { id_taglia, qta }: SizeQuantity, added = false): Promise<void> {
  const [stored] = await db.select<SizeQuantity & { id: number }>(sql`
    SELECT id_r_tg_app AS id, id_taglia, qta FROM documenti_r_tg WHERE id_rigo_app = ${row} AND id_taglia = ${id_taglia} ORDER BY id_r_tg_app LIMIT 1`);
  if (stored) await db.run(sql`UPDATE documenti_r_tg SET qta = ${added ? plus(stored.qta, qta) : qta} WHERE id_r_tg_app = ${stored.id}`);
  else await insertOne(db, 'documenti_r_tg', { id_rigo_app: row, id_taglia, qta, unitario: rounded(big(0)) });
}

/** Gives a row the quantity of all its sizes. The result is 0 if there is no such row. */
export const countSizes = (db: Sql, row: number): Promise<number> =>
  db.run(sql`UPDATE documenti_r SET qta = (SELECT round(sum(qta), 6) FROM documenti_r_tg WHERE id_rigo_app = ${row}) WHERE id_rigo_app = ${row}`);
