import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { keys } from '#base/keys.ts';
import { stored } from '#base/shared.ts';
import { replaceSettings } from '#core/settings.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { newest, versionOf } from '#database/upgrade.ts';
import { dataFolder, documentsFolder, downloadFolder, ownDocuments } from '#device/files.ts';
import { eraseUserData, removeTraces } from './erase.ts';

test('an erased database keeps only the data of the installation; after an error nothing has changed', async () => {
  const db = await memoryDatabase();
  const count = async (): Promise<number> => (await db.select(sql`SELECT id FROM aziende`)).length;
  await replaceSettings(db, { url: 'http://a/', user: 'anna', AUTH: 'S' });
  await db.run(sql`INSERT INTO aziende (id_az_mrv, cod_ditta, ambiente) VALUES (7, '007', 'ERP')`);
  await db.run(sql`CREATE TABLE contratti_hlv (id INTEGER)`);
  await db.run(sql`CREATE VIEW vsg_contratti_hlv AS SELECT id FROM contratti_hlv`);
  await db.run(sql`CREATE TABLE pagamenti_piano (id INTEGER)`);
  await db.run(sql`CREATE VIEW per_hlv_pag AS SELECT 1`); // a view can't be dropped as a table
  await expect(eraseUserData(db)).rejects.toThrow(/\( 2 - /);
  expect(await count()).toBe(1);

  await db.run(sql`DROP VIEW per_hlv_pag`);
  await eraseUserData(db);
  expect(await db.select(sql`SELECT codice, valore FROM cfg_prop WHERE codice <> 'AGGAP' ORDER BY codice`)).toEqual([
    { codice: 'APPVE', valore: '001' }, { codice: 'DBSVE', valore: '001' }, { codice: 'DBVER', valore: String(newest) },
    { codice: 'THEME', valore: expect.any(String) }, { codice: 'url', valore: 'http://a/' },
  ]);
  expect(await count()).toBe(0);
  expect(await db.select(sql`SELECT name FROM sqlite_schema WHERE name LIKE '%_hlv%' OR name = 'pagamenti_piano'`)).toEqual([]);
  expect(await versionOf(db)).toBe(newest);
});

test('stored values and files of a former user are deleted, but the device keeps its id', async () => {
  const db = await memoryDatabase();
  const counter = stored('7/117/OC/2026', '');
  counter.value = '12';
  stored('UUID', '').value = 'device';
  await dataFolder.write('Ordini/CodDoc/7_coddoc.json', '[]');
  await documentsFolder.write('Veprado/DOC_OC_1_2026_7/signed.pdf', '');
  for (const folder of [documentsFolder, downloadFolder]) await folder.write('letter.pdf', '');
  const names = async () => (await Promise.all([dataFolder, documentsFolder, downloadFolder].map((folder) => folder.list()))).flat().map(({ name }) => name);
  const platform = vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('ios');
  await removeTraces(db);
  expect(counter.value).toBe('');
  expect([...keys]).toEqual([['UUID', '"device"']]);
  expect(await names()).toEqual(['letter.pdf', 'letter.pdf']); // on a phone the user can have put them there
  platform.mockRestore();
  await removeTraces(db);
  expect(await names()).toEqual([]); // in a browser only the app can
});

test('a new installation has a folder of its own if Android lets it delete no documents of an earlier one', async () => {
  const db = await memoryDatabase();
  await documentsFolder.write('Veprado/report.pdf', '');
  vi.spyOn(documentsFolder, 'remove').mockRejectedValueOnce(new Error('the operation failed'));
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android');
  await removeTraces(db);
  const own = ownDocuments.value;
  await removeTraces(db); // the user has closed the app without a login
  expect([own, ownDocuments.value]).toEqual([expect.stringMatching(/^Veprado_\d+$/), own]);
});
