import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Database } from './database.ts';
import { memoryDatabase } from './memory.ts';
import { beginOwnIds } from './own-ids.ts';
import { sql } from './sql.ts';
import { upgrade } from './upgrade.ts';

beforeEach(() => { vi.useFakeTimers({ toFake: ['Date'] }); });
afterEach(() => { vi.useRealTimers(); });

async function addNote(db: Database): Promise<number> {
  const [note] = await db.select<{ id_app_note: number }>(sql`INSERT INTO pratiche_note (note) VALUES ('') RETURNING id_app_note`);
  return note!.id_app_note;
}

/** Creates a database at the given time. */
async function install(time: string): Promise<Database> {
  vi.setSystemTime(new Date(time));
  const db = await memoryDatabase();
  await db.run(sql`DELETE FROM sqlite_sequence`);
  await beginOwnIds(db);
  return db;
}

test('a new installation uses other ids than earlier ones, and the ids fit into 32 bits', async () => {
  expect(await addNote(await memoryDatabase())).toBeGreaterThan(200_000_000);
  const first = await addNote(await install('2027-03-01T08:00Z'));
  expect(await addNote(await install('2027-03-01T08:05Z'))).toBe(first + 300);
  expect(await addNote(await install('2080-01-01'))).toBeLessThan(2 ** 31);
});

test('the ids continue after a restart; those of older versions, which started at 1, continue above all earlier ones', async () => {
  const db = await install('1970-01-02');
  const first = await addNote(db);
  vi.setSystemTime(new Date('2027-03-01'));
  await beginOwnIds(db);
  expect(await addNote(db)).toBe(first + 1);
  await db.run(sql`UPDATE sqlite_sequence SET seq = 7 WHERE name = 'pratiche_note'`);
  await db.run(sql`UPDATE pratiche_note SET id_app_note = id_app_note - ${first} + 1`);
  await beginOwnIds(db);
  expect(await addNote(db)).toBeGreaterThan(first + 1);
});

test('unsent prospects of an older version get ids that never come again, with everything that names them', async () => {
  const db = await memoryDatabase(220);
  await db.run(sql`CREATE TABLE contratti_hlv (id_prosp INT, id_intest VARCHAR(10), tp_intest VARCHAR(1))`); // the contracts have a version of their own
  await db.run(sql`INSERT INTO anasog (id, tipo, rag_soc_1, id_qel, manager_id_json, manager_id_json_sog, id_az_mrv) VALUES
    (40, 'P', 'Known', 71, NULL, NULL, 1), (41, 'P', 'First', -1, NULL, NULL, 1), (43, 'P', 'Second', -2, NULL, NULL, 2), (44, 'C', 'Rossi', 9, -2, '0', 2)`);
  await db.run(sql`INSERT INTO documenti (id_app, id_prosp) VALUES (1, -1), (2, -2), (3, 71)`);
  await db.run(sql`INSERT INTO info_com (id_ditta, id_sogg, idProsp) VALUES (1, '104', -1)`);
  await db.run(sql`INSERT INTO contratti_hlv VALUES (-1, '-2', 'P')`);
  await upgrade(db);

  const [first, second] = await db.select<{ id: number }>(sql`SELECT id_qel AS id FROM anasog WHERE id IN (41, 43) ORDER BY rowid`);
  expect([first!.id < -200_000_000, second!.id]).toEqual([true, first!.id - 1]);
  expect(await db.select(sql`SELECT manager_id_json AS id FROM anasog WHERE id = 44`)).toEqual([second]);
  expect(await db.select(sql`SELECT id_prosp AS id FROM documenti ORDER BY id_app`)).toEqual([first, second, { id: 71 }]);
  expect(await db.select(sql`SELECT idProsp AS id FROM info_com`)).toEqual([first]);
  expect(await db.select(sql`SELECT id_prosp, id_intest FROM contratti_hlv`)).toEqual([{ id_prosp: first!.id, id_intest: String(second!.id) }]);
  expect(await db.select(sql`SELECT id FROM anasog WHERE modificato = 1 ORDER BY id`)).toEqual([{ id: 41 }, { id: 43 }]);
  const [next] = await db.select<{ id: number }>(sql`INSERT INTO anasog (rag_soc_1) VALUES ('') RETURNING id`);
  expect(-next!.id).toBe(second!.id - 1); // a new prospect is called by the number of its row

  await upgrade(db);
  expect(await db.select(sql`SELECT id_qel AS id FROM anasog WHERE id = 41`)).toEqual([first]);
});
