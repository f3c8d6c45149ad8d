import { sql, type Query } from '../sql.ts';

/**
 * Returns the statements that create a table again with other columns. Its indexes are lost. `kept` are the names of the columns whose values are kept.
 * Without `kept` the table must have as many columns as before, and all values are kept.
 */
export const rebuild = (table: Query, columns: Query, kept?: Query): Query[] => [
  sql`CREATE TABLE ${table}_bck (${columns})`,
  kept ? sql`INSERT INTO ${table}_bck (${kept}) SELECT ${kept} FROM ${table}` : sql`INSERT INTO ${table}_bck SELECT * FROM ${table}`,
  sql`DROP TABLE ${table}`,
  sql`ALTER TABLE ${table}_bck RENAME TO ${table}`,
];
