import type { Sql } from './database.ts';
import type { Value } from './engine.ts';
import type { Tables } from './rows.ts';
import type { Query } from './sql.ts';

/** Some columns of a table with their values. */
export type NewRow<T extends keyof Tables> = { readonly [Column in keyof Tables[T]]?: Tables[T][Column] | null | undefined };

/**
 * Inserts rows into a table, all in one message: `await insert(db, 'agenti', [{ id_ditta: 7, codice: 'A1' }])`. A column that only some of the rows have
 * is empty in the others.
 */
export async function insert<T extends keyof Tables>(db: Sql, table: T, rows: readonly NewRow<T>[], conflict: '' | 'OR IGNORE' | 'OR REPLACE' = ''): Promise<void> {
  const columns = new Set<string>();
  for (const row of rows) for (const column in row) columns.add(column);
  const names = [...columns] as (keyof NewRow<T> & string)[];
  await db.runMany(`INSERT ${conflict} INTO ${table} (${names.map((name) => `"${name}"`).join()}) VALUES (${names.map(() => '?').join()})`,
    rows.map((row) => names.map((name) => (row[name] ?? null) as Value)));
}

/** Inserts one row and returns its id: `const id = await insertOne(db, 'documenti', header)`. */
export async function insertOne<T extends keyof Tables>(db: Sql, table: T, row: NewRow<T>): Promise<number> {
  const columns = Object.keys(row);
  const [inserted] = await db.select<{ id: number }>({
    text: `INSERT INTO ${table} (${columns.join()}) VALUES (${columns.map(() => '?').join()}) RETURNING rowid AS id`, params: valuesOf(row),
  });
  return inserted!.id;
}

/** Changes some columns of the rows for which a condition is true: `await update(db, 'documenti', { stato: 'C' }, sql`id_app = ${id}`)`. */
export const update = <T extends keyof Tables>(db: Sql, table: T, row: NewRow<T>, { text, params }: Query): Promise<number> =>
  db.run({ text: `UPDATE ${table} SET ${Object.keys(row).map((column) => `${column} = ?`).join()} WHERE ${text}`, params: [...valuesOf(row), ...params] });

const valuesOf = (row: object): Value[] => Object.values(row).map((value: Value | undefined) => value ?? null);
