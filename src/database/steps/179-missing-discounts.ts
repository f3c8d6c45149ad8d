import type { Sql } from '../database.ts';
import { sql, type Query } from '../sql.ts';
import { vsgDocR } from './177-six-discounts.ts';

/** Adds the six discounts to document rows that lack some of them. */
export default async function (db: Sql): Promise<Query[]> {
  const columns = await db.select<{ name: string }>(sql`SELECT name FROM pragma_table_info('documenti_r')`);
  const missing = [sql`p4`, sql`p5`, sql`p6`].filter(({ text }) => !columns.some(({ name }) => name === text));
  return [
    ...missing.map((column) => sql`ALTER TABLE documenti_r ADD COLUMN ${column} NUMERIC`),
    sql`DROP VIEW IF EXISTS vsg_doc_r`,
    vsgDocR,
  ];
}
