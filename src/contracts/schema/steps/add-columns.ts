import { sql, type Query } from '#database/sql.ts';

/** Adds columns to a table: `addColumns('contratti_hlv', 'iban VARCHAR(50)')`. */
export const addColumns = (table: string, ...columns: readonly string[]): Query[] =>
  columns.map((column) => sql`ALTER TABLE ${{ text: `${table} ADD COLUMN ${column}`, params: [] }}`);
