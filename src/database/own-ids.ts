// Ids that this device gives to new records and sends to the server. The server recognises a record by the device and this id. On Android the device
// has the same id after a new installation, so a record must never get an id that an earlier installation has used: it would overwrite the earlier record.
import type { Sql } from './database.ts';
import { oneOf, sql } from './sql.ts';

/** Tables whose own ids are sent to the server. */
const tables = ['anasog', 'pratiche_art', 'pratiche_note', 'pratiche_r'];

/** This is above all ids of older versions, which started at 1, and low enough for 32 bits. */
const LOWEST = 200_000_000;

/** Makes the ids of each installation start at a different number: the seconds since 2020. Every start calls this. */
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
