import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Database } from './database.ts';
import { memoryDatabase } from './memory.ts';
import { beginOwnIds } from './own-ids.ts';
import { sql } from './sql.ts';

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
