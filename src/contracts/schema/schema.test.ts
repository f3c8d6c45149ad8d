import { expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { refreshCompany } from '#core/company/company.ts';
import { requireContractData } from '#core/company/modules.ts';
import type { Database } from '#database/database.ts';
import { rowTypes, structure } from '#database/description.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { upgradeModule } from '#database/upgrade.ts';
import { getAppVersion } from '#device/identity.ts';
import schema from './schema.sql?raw';
import { idAggContr_checkDbVer, steps, upgradeContracts } from './upgrade.ts';
import views from './views.sql?raw';

/** A database in which the tables of the contracts have the given version. */
async function atVersion(version: number): Promise<Database> {
  const db = await memoryDatabase();
  const earlier = Object.fromEntries(Object.entries(steps).filter(([step]) => Number(step) <= version));
  await upgradeModule(db, 'DBVER_CONTHLV', earlier, async () => []);
  await db.run(sql`UPDATE cfg_prop SET valore = ${String(version)} WHERE codice = 'DBVER_CONTHLV'`);
  return db;
}

test('the upgrade leads to the tables of schema.sql, whatever version it begins with', async () => {
  const described = await memoryDatabase();
  for (const text of `${schema}${views}`.split(/;$/m)) if (text.trim()) await described.run({ text, params: [] });
  for (const version of [0, 134, 136, 150, getAppVersion()]) {
    const db = await (version ? atVersion(version) : memoryDatabase());
    await idAggContr_checkDbVer(db);
    expect(await structure(db)).toEqual(await structure(described));
    expect(await db.select(sql`SELECT valore FROM cfg_prop WHERE codice = 'DBVER_CONTHLV'`)).toEqual([{ valore: String(getAppVersion()) }]);
  }
});

test('rows.ts describes the tables and views (after a new step: npx vitest run contracts/schema -u)', async () => {
  const db = await memoryDatabase();
  await idAggContr_checkDbVer(db);
  const types = await rowTypes(db, `${schema}${views}`, (tables) => `declare module '#database/rows.ts' {\n  interface Tables {\n${tables.replace(/^/gm, '  ').trimEnd()}\n  }\n}\n`);
  await expect(`// Written by schema.test.ts.\n${types}`).toMatchFileSnapshot('rows.ts');
});

test('the start brings the contracts of an older app up to date, and creates none for other companies', async () => {
  const contracts = (db: Database) => db.select(sql`SELECT name FROM sqlite_schema WHERE name LIKE '%contratti_hlv' ORDER BY 1`);
  const [older, without] = [await atVersion(150), await memoryDatabase()];
  for (const db of [older, without]) await upgradeContracts(db);
  expect([await contracts(older), await contracts(without)]).toEqual([[{ name: 'contratti_hlv' }, { name: 'vsg_contratti_hlv' }], []]);
});

test('after an update the contracts open at once, also without a connection', async () => {
  const db = await atVersion(150);
  await insert(db, 'aziende', [{ id_az_mrv: 3, cod_ditta: 'HV3', ambiente: 'E', azdef: 'S' }]);
  await refreshCompany(db);
  expect(requireContractData).toThrow(text('mob.Cohv_SincronizzareDatiPerProseguire'));
  await upgradeContracts(db);
  expect(requireContractData).not.toThrow();
});

test('the contracts of the oldest version keep their ids and numbers, and their customer or prospect becomes the holder', async () => {
  const db = await atVersion(134);
  await db.run(sql`INSERT INTO contratti_hlv (id_app, id_sogg, id_prosp, nr_doc_web, tot_imp) VALUES (3, '12', 57, 5, 100), (7, '0', 57, NULL, 0), (9, '', 0, NULL, 0)`);
  await idAggContr_checkDbVer(db);
  expect(await db.select(sql`SELECT id_app, id_intest, tp_intest, nr_doc_web, tot_imp FROM contratti_hlv`)).toEqual([
    { id_app: 3, id_intest: '12', tp_intest: 'S', nr_doc_web: '5', tot_imp: 100 },
    { id_app: 7, id_intest: '57', tp_intest: 'P', nr_doc_web: null, tot_imp: 0 },
    { id_app: 9, id_intest: null, tp_intest: null, nr_doc_web: null, tot_imp: 0 },
  ]);
});
