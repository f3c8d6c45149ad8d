import { afterEach, expect, test, vi } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade, versionOf } from '../upgrade.ts';

afterEach(() => { vi.unstubAllGlobals(); });

/** Replaces the database that browsers once had built in. */
const offer = (select: (text: string) => Promise<unknown[]>): void => {
  vi.stubGlobal('openDatabase', () => ({
    readTransaction: (read: (transaction: object) => void, failed: (error: unknown) => void) => read({
      executeSql: async (text: string, _: [], done: (_: unknown, result: { rows: unknown[] }) => void) => {
        try {
          done(null, { rows: await select(text) });
        } catch (error) {
          failed(error);
        }
      },
    }),
  }));
};

test('the data of the old database replaces that of the new one, completely or not at all', async () => {
  const [old, db] = [await memoryDatabase(180), await memoryDatabase(197)];
  await old.run(sql`CREATE TABLE __WebKitDatabaseInfoTable__ (key TEXT)`);
  await old.run(sql`INSERT INTO documenti (id_app, suff) VALUES (31, 'A'), (32, NULL)`);
  await old.runMany('INSERT INTO articoli (id_articolo, id_az_mrv) VALUES (?, 1)', Array.from({ length: 10_001 }, (_, i) => [i]));
  await db.run(sql`INSERT INTO documenti (id_app) VALUES (1)`);
  await db.run(sql`INSERT INTO giri_t (id_giro_t) VALUES (1)`);

  offer((text) => (text.includes('giri_t') ? Promise.reject(new Error('disk error')) : old.select({ text, params: [] })));
  await old.run(sql`CREATE TABLE giri_t (id_giro_t INTEGER)`);
  await expect(upgrade(db, 198)).rejects.toThrow('Ver. 198 - Step 1 - disk error');
  expect([await versionOf(db), await db.select(sql`SELECT id_app FROM documenti`)]).toEqual([197, [{ id_app: 1 }]]);

  offer((text) => old.select({ text, params: [] }));
  await upgrade(db, 198);
  expect([await versionOf(db), await db.select(sql`SELECT id_app, suff FROM documenti`)])
    .toEqual([198, [{ id_app: 31, suff: 'A' }, { id_app: 32, suff: null }]]);
  expect(await db.select(sql`SELECT * FROM giri_t`)).toEqual([]);
  expect(await db.select(sql`SELECT count(DISTINCT id_articolo) AS n FROM articoli`)).toEqual([{ n: 10_001 }]);
});
