import type { Sql } from '../database.ts';
import type { Value } from '../engine.ts';
import { sql, type Query } from '../sql.ts';

type Row = Readonly<Record<string, Value>>;
type Read = (transaction: { executeSql(text: string, params: [], done: (_: unknown, result: { rows: ArrayLike<Row> }) => void): void }) => void;
interface OldDatabase { readTransaction(read: Read, failed: (error: Error) => void): void }
type Open = (name: string, version: string, title: string, size: number) => OldDatabase;

const BLOCK = 10_000;

/** Copies the data that the app has stored in the database that browsers once had built in. */
export default async function (db: Sql): Promise<Query[]> {
  const { openDatabase } = globalThis as { openDatabase?: Open };
  if (!openDatabase) return []; // on iPhones there is still one that only throws, but it counts as false
  const old = openDatabase('anagrafica', '1.0', 'anagrafica_DB', 50_000_000);
  await db.transaction((db) => copy(db, old));
  return [];
}

async function copy(db: Sql, old: OldDatabase): Promise<void> {
  const select = (text: string) => new Promise<Row[]>((resolve, reject) => {
    old.readTransaction((transaction) => transaction.executeSql(text, [], (_, { rows }) => resolve(Array.from(rows))), reject);
  });
  for (const { name } of await select("SELECT name FROM sqlite_master WHERE type = 'table'")) {
    const columns = await db.select<{ name: string }>(sql`SELECT name FROM pragma_table_info(${name!})`);
    if (columns.length === 0 || name === 'sqlite_sequence') continue;
    await db.runMany(`DELETE FROM ${name}`, [[]]);
    for (let at = 0, isLast = false; !isLast; at += BLOCK) {
      const rows = await select(`SELECT * FROM ${name} LIMIT ${BLOCK} OFFSET ${at}`);
      const kept = columns.map((column) => column.name).filter((column) => rows[0] && column in rows[0]);
      await db.runMany(`INSERT INTO ${name} (${kept.join()}) VALUES (${kept.map(() => '?').join()})`, rows.map((row) => kept.map((column) => row[column]!)));
      isLast = rows.length < BLOCK;
    }
  }
  await db.run(sql`UPDATE cfg_prop SET valore = '197' WHERE codice = 'DBVER'`); // the old database had its own version here
}
