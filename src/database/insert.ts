import type { Sql } from './database.ts';
import type { Value } from './engine.ts';
import type { Tables } from './rows.ts';

/** Some columns of a table with their values. */
export type NewRow<T extends keyof Tables> = { readonly [Column in keyof Tables[T]]?: Tables[T][Column] | null | undefined };

/**
 * Inserts rows into a table, all in one message: `await insert(db, 'agenti', [{ id_ditta: 7, codice: 'A1' }])`. A column that only some of the rows have
 * is empty in the others.
 */
export async function insert<T extends keyof Tables>(db: Sql, table: T, rows: readonly NewRow<T>[], conflict: '' | 'OR IGNORE' | 'OR REPLACE' = ''): Promise<void> {
  const columns = new Set<string>();
  for (const row of rows) for (const column in row) columns.add(column);
  const names = [...columns] as (keyof NewRow<T>)[];
  await db.runMany(`INSERT ${conflict} INTO ${table} (${names.join()}) VALUES (${names.map(() => '?').join()})`,
    rows.map((row) => names.map((name) => (row[name] ?? null) as Value)));
}
