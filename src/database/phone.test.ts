import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { Failure } from '#base/failure.ts';
import { Keys } from '#base/keys.ts';
import { newPhone, openIn } from '../../test/database/memory.ts';
import { interrupted } from '../../test/database/interrupted.ts';
import { PluginProcess } from '../../test/database/plugin.ts';
import { Database } from './database.ts';
import { memoryDatabase } from './memory.ts';
import { openKeys } from './phone-keys.ts';
import { sql } from './sql.ts';
import { newest, upgrade, versionOf } from './upgrade.ts';

const databaseIn = async (phone: string, process?: PluginProcess): Promise<Database> => new Database(await openIn(phone, process));

test('an app that is killed while it stores loses nothing that was reported as stored, and no transaction is stored in part', async () => {
  const phone = await newPhone();
  let stored = 0;
  for (let kills = 0; kills <= 8; kills++) {
    const process = new PluginProcess();
    const db = await databaseIn(phone, process);
    await db.run(sql`CREATE TABLE IF NOT EXISTS work (number INTEGER, content TEXT)`);
    const [found] = await db.select<{ last: number; rows: number; health: string }>(sql`
      SELECT ifnull(max(number), 0) AS last, count(*) AS rows, (SELECT integrity_check FROM pragma_integrity_check) AS health FROM work`);
    expect(found).toMatchObject({ rows: 100 * found!.last, health: 'ok' });
    expect(found!.last).toBeGreaterThanOrEqual(stored);
    void (async () => {
      for (let number = found!.last + 1; ; number++) {
        await db.runMany('INSERT INTO work VALUES (?, ?)', Array.from({ length: 100 }, () => [number, 'content '.repeat(50)]));
        stored = number;
      }
    })();
    await new Promise((resolve) => { setTimeout(resolve, 20 + 30 * kills); });
    await process.kill();
  }
  expect(stored).toBeGreaterThan(8);
});

test.each([101, 175, 230])('the database that an older app of version %i has left is opened where it lies, also if its last write was interrupted', async (version) => {
  const older = await memoryDatabase(version);
  await older.run(sql`INSERT INTO anasog (rag_soc_1) VALUES ('Rossi')`);
  const [file, journal] = interrupted(await older.export());
  const db = await databaseIn(await newPhone(file, journal));
  expect(await versionOf(db)).toBe(version);
  await upgrade(db);
  expect([await versionOf(db), await db.select(sql`SELECT rag_soc_1 FROM anasog`), await db.select(sql`PRAGMA integrity_check`)])
    .toEqual([newest, [{ rag_soc_1: 'Rossi' }], [{ integrity_check: 'ok' }]]);
});

test('when the page is loaded anew, a transaction that it has left open is undone', async () => {
  const phone = await newPhone();
  const before = await openIn(phone);
  for (const text of ['CREATE TABLE stock (id INTEGER)', 'BEGIN IMMEDIATE', 'INSERT INTO stock VALUES (1)']) await before('execute', { sql: text });
  const db = await databaseIn(phone);
  await db.transaction((db) => db.run(sql`INSERT INTO stock VALUES (2)`));
  expect(await db.select(sql`SELECT id FROM stock`)).toEqual([{ id: 2 }]);
});

test('after a restart the phone has the keys that were written, and not those that were deleted; meanwhile a transaction is open', async () => {
  const phone = await newPhone();
  const [database, process] = [await openIn(phone), new PluginProcess()];
  await database('execute', { sql: 'BEGIN IMMEDIATE' });
  const keys = new Keys();
  keys.place = await openKeys(process.on(phone));
  keys.set('a', '1').set('b', '2').set('a', 'ä€😀').delete('b');
  await keys.place.read(); // all is written by then
  await process.kill();
  const next = new Keys();
  next.place = await openKeys(process.on(phone));
  await next.load();
  expect([...next]).toEqual([['a', 'ä€😀']]);
  next.delete('a');
  await next.place.read();
  const files = await Promise.all(['keys.db', 'keys.db-journal'].map((name) => readFile(join(phone, name), 'utf8')));
  expect(files.join()).not.toContain('ä€😀');
});

test('a full phone is told to the user, a value that can’t be answered is an error, and the database goes on', async () => {
  const db = await databaseIn(await newPhone());
  await db.run(sql`CREATE TABLE stock (name TEXT)`);
  await db.run(sql`PRAGMA max_page_count = 10`);
  await expect(db.run(sql`INSERT INTO stock VALUES (${'long'.repeat(20_000)})`)).rejects.toThrow(Failure);
  await expect(db.select(sql`SELECT 9e999`)).rejects.toThrow(/inf/i);
  await db.run(sql`INSERT INTO stock VALUES ('short')`);
  expect(await db.select(sql`SELECT name FROM stock`)).toEqual([{ name: 'short' }]);
});

test.skipIf(process.env.PLUGIN)('SQLite sorts in the folder of the database, because an Android phone may have no other place for temporary files', async () => {
  const phone = await newPhone();
  const db = await databaseIn(phone);
  await db.export();
  expect(await db.select(sql`PRAGMA temp_store_directory`)).toEqual([{ temp_store_directory: phone }]);
});
