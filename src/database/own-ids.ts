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
  const now = Math.max(Math.floor((Date.now() - Date.UTC(2020, 0, 1)) / 1000), LOWEST);
  await db.transaction(async (db) => {
    const renamed = others.includes('anasog') ? await renameProspects(db, now) : 0;
    await db.run(sql`DELETE FROM sqlite_sequence WHERE name IN ${oneOf(others)}`);
    await db.runMany('INSERT INTO sqlite_sequence (name, seq) VALUES (?, ?)', others.map((table) => [table, table === 'anasog' ? now + renamed : now]));
  });
}

/** Where the id of a prospect stands. */
const places: readonly (readonly [table: string, column: string, condition?: string])[] = [
  ['anasog', 'id_qel', "tipo = 'P'"],
  ['anasog', 'manager_id_json', "tipo = 'C'"],
  ['documenti', 'id_prosp'],
  ['indirizzi_mail_rubr', 'id_qel', "ifnull(id_sogg, '') = ''"],
  ['info_com', 'idProsp'],
  ['pratiche_t', 'id_prospect'],
  ['sog_age', 'id_anag', "tp_anag = 'P'"],
  ['contratti_hlv', 'id_prosp'], // in the oldest versions
  ['contratti_hlv', 'id_intest', "tp_intest = 'P'"],
  ['contratti_hlv', 'id_sogfat', "tp_sogfat = 'P'"],
];

/**
 * Gives the unsent prospects of an older version new ids: those after `last`. It called them -1, -2 … and used these ids again, so the server may know another
 * prospect by them. No two prospects of a device had the same at one time, whatever their company. Returns how many there are.
 */
async function renameProspects(db: Sql, last: number): Promise<number> {
  const prospects = await db.select<{ id: number }>(sql`SELECT DISTINCT id_qel AS id FROM anasog WHERE tipo = 'P' AND id_qel < 0 ORDER BY id_qel DESC`);
  await db.run(sql`UPDATE anasog SET modificato = 1 WHERE tipo = 'P' AND id_qel < 0`); // the oldest versions didn't note what was unsent
  for (const [table, column, condition = 'TRUE'] of places) {
    const exists = await db.select(sql`SELECT name FROM pragma_table_info(${table}) WHERE name = ${column}`); // the contracts' tables have a version of their own
    if (exists.length === 0) continue;
    await db.runMany(`UPDATE ${table} SET ${column} = ? WHERE ${column} = ? AND ${condition}`, prospects.map(({ id }, i) => [-(last + i + 1), id]));
  }
  return prospects.length;
}
