import { sql, type Query } from '../sql.ts';

/**
 * The statements that make a table anew with these columns; its indexes go. Without `kept`, the names of the columns that are taken over,
 * the table must have as many columns as before, and its rows keep all their values.
 */
export const rebuild = (table: Query, columns: Query, kept?: Query): Query[] => [
  sql`CREATE TABLE ${table}_bck (${columns})`,
  kept ? sql`INSERT INTO ${table}_bck (${kept}) SELECT ${kept} FROM ${table}` : sql`INSERT INTO ${table}_bck SELECT * FROM ${table}`,
  sql`DROP TABLE ${table}`,
  sql`ALTER TABLE ${table}_bck RENAME TO ${table}`,
];
