// The ids that this device gives and the server sees. The server knows a record that comes again by the device and this id, and on Android the device
// stays the same after a new installation: an id that an earlier installation gave would overwrite that one's record.
import type { Sql } from './database.ts';
import { oneOf, sql } from './sql.ts';

/** A table whose own ids are sent to the server is listed here. */
const tables = ['anasog', 'pratiche_art', 'pratiche_note', 'pratiche_r'];

/** Lies above all ids of older versions, which began at 1, and leaves enough of 32 bits. */
const LOWEST = 200_000_000;

/** Has each installation begin at a number of its own: the seconds that have passed since 2020. Every start asks for it. */
export async function beginOwnIds(db: Sql): Promise<void> {
  const begun = await db.select<{ name: string }>(sql`SELECT name FROM sqlite_sequence WHERE name IN ${oneOf(tables)} AND seq >= ${LOWEST}`);
  const others = tables.filter((table) => !begun.some(({ name }) => name === table));
  if (others.length === 0) return;
  const now = Math.floor((Date.now() - Date.UTC(2020, 0, 1)) / 1000);
  await db.transaction(async (db) => {
    await db.run(sql`DELETE FROM sqlite_sequence WHERE name IN ${oneOf(others)}`);
    await db.runMany('INSERT INTO sqlite_sequence (name, seq) VALUES (?, ?)', others.map((table) => [table, Math.max(now, LOWEST)]));
  });
}
