import { sql, type Query } from './sql.ts';

/** The statements that make a table anew with these columns, as many as it has: its rows keep their values and ids, its indexes go. */
export const rebuild = (table: Query, columns: Query): Query[] => [
  sql`CREATE TABLE ${table}_bck (${columns})`,
  sql`INSERT INTO ${table}_bck SELECT * FROM ${table}`,
  sql`DROP TABLE ${table}`,
  sql`ALTER TABLE ${table}_bck RENAME TO ${table}`,
];
