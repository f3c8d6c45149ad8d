import { beforeEach, expect, test } from 'vitest';
import { italian, text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { blockPerTabScm, syncLan } from '#database/flags.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { dataFolder, documentsFolder } from '#device/files.ts';
import german from '../../../resources/json/glossarioDE.json';
import { answerAlerts } from '../../../test/alerts.ts';
import { company, idL_getDitte, settaAziendaDefault } from '../company/company.ts';
import { companyRows } from '../company/rows.ts';
import { getJsonLastSyncroDate, idOrd_updateDataSync } from '../last-sync.ts';
import type { Section } from '../setting-codes.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '../settings.ts';
import { companiesIn, takeOver } from './download.ts';

const [first, second, third] = [1, 2, 3].map((idaz) => ({ idaz, codDittaErp: `00${idaz}`, ambiente: 'ERP', azdef: idaz === 2 ? 'S' : 'N' })) as [object, object, object];

let db: Database;
beforeEach(async () => { db = await memoryDatabase(); });
const receive = (sent: object[], section?: Section) => takeOver(db, companiesIn(sent), section);

test("the current company is first the server's default, then the user's choice as long as it is listed", async () => {
  const current: number[] = [];
  const listed = async (...records: object[]): Promise<void> => {
    await receive(records, 'az');
    current.push(company.value.id);
  };
  await listed(first, second);
  await settaAziendaDefault(db, 1);
  await listed(first, second, third);
  await listed(second, third);
  await listed(third);
  expect(current).toEqual([2, 1, 2, 3]);
  expect(await idL_getDitte(db)).toMatchObject([{ id_az_mrv: 3, azdef: 'S' }]);
});

test('a company that the server no longer lists is deleted once its work is sent', async () => {
  await receive([first, second].map((record) => ({ ...record, iva: '[]' })));
  for (const id of [1, 2]) {
    await insert(db, 'documenti', [{ id_app: id, id_ditta: id }]);
    await insert(db, 'documenti_r', [{ id_rigo_app: id, id_testa_app: id }]);
    await insert(db, 'documenti_r_tg', [{ id_rigo_app: id, id_taglia: 'M' }]);
    await insert(db, 'listini_art', [{ id_az_mrv: id }]);
    await insert(db, 'catalogo', [{ id_padre: 5, id_az_mrv: id }, { id_padre: 10 + id, id_az_mrv: id }]);
    await insert(db, 'catalogo_art', [5, 10 + id].slice(id - 1).map((id_padre) => ({ id_padre, id_catalogo: 1, id_articolo: '7' })));
    for (const catalogue of [5, 10 + id]) await dataFolder.write(`Cataloghi/${catalogue}.json`, '');
    await dataFolder.write(`Articoli/ImgArticoli/${id}/A100/A100`, '');
    await documentsFolder.write(`Veprado/DOC_OC_2_2026_${id}/signed.pdf`, '');
  }
  const sizes = (): Promise<object[]> => db.select(sql`
    SELECT id_ditta, id_taglia FROM documenti JOIN documenti_r ON id_testa_app = id_app JOIN documenti_r_tg USING (id_rigo_app) JOIN listini_art ON id_az_mrv = id_ditta`);
  await idOrd_updateDataSync(db, 2, '_RUBR', 1000);
  blockPerTabScm.value = ['1', '2'];
  await receive([first], 'appver');
  expect([company.value.id, await idL_getDitte(db)]).toMatchObject([2, [{ id_az_mrv: 1 }, { id_az_mrv: 2 }]]); // an order of the current company can be open
  await receive([first], 'az');
  expect([await idL_getDitte(db), await sizes()]).toMatchObject([[{ id_az_mrv: 1 }], [{ id_ditta: 1 }, { id_ditta: 2 }]]);

  await db.run(sql`UPDATE documenti SET id_doc_erp = 'sent' WHERE id_ditta = 2`);
  await receive([first], 'appver');
  expect(await sizes()).toEqual([{ id_ditta: 1, id_taglia: 'M' }]);
  expect(await db.select(sql`SELECT id_taglia FROM documenti_r_tg`)).toHaveLength(1);
  expect(await db.select(sql`SELECT id FROM cfg_prop WHERE id_az_mrv = 2`)).toEqual([]);
  expect(getJsonLastSyncroDate()).toEqual({});
  expect(blockPerTabScm.value).toEqual(['1']); // nobody can download its prices any more
  expect(await dataFolder.list('Ordini/CodIva')).toMatchObject([{ name: '1_codiva.json' }]);
  expect(await dataFolder.list('Articoli/ImgArticoli')).toMatchObject([{ name: '1' }]);
  expect(await db.select(sql`SELECT id_padre FROM catalogo_art`)).toEqual([{ id_padre: 5 }, { id_padre: 11 }]); // the first is a catalogue of both
  expect((await dataFolder.list('Cataloghi')).map(({ name }) => name).sort()).toEqual(['11.json', '5.json']);
  expect(await documentsFolder.list('Veprado')).toMatchObject([{ name: 'DOC_OC_2_2026_1' }]);
});

test('the user is told once which unsent work is out of reach, because a company or its module was taken from him', async () => {
  const records = [first, second].map((record) => ({ ...record, decrizione: 'Demo', apatt: '_RUBR|_DOCU|_SURF' }));
  await receive(records);
  for (const id_ditta of [1, 2]) await insert(db, 'documenti', [{ id_ditta }]);
  const alerts = answerAlerts();
  const told = async (...sent: object[]): Promise<number> => {
    alerts.mockClear();
    await receive(sent, 'az');
    return alerts.mock.calls.filter((call) => JSON.stringify(call).includes(`Demo (${text('mob.G_Documenti')}: 1)`)).length;
  };
  const [one, two] = records as [object, object];
  expect(await told(one, two)).toBe(0);
  expect(await told({ ...one, apatt: '_DOCU' }, two)).toBe(0);
  expect(await told({ ...one, apatt: '_SURF' }, two)).toBe(1); // he sees only what the ERP has
  expect(await told({ ...one, apatt: '_RUBR' })).toBe(1);
  expect(await told({ ...one, apatt: '_RUBR' })).toBe(0);
  expect(await told(one, two)).toBe(0);
  expect(await db.select(sql`SELECT id_ditta FROM documenti`)).toHaveLength(2);
  alerts.mockRestore();
});

test('a record without the id of its company changes no other one, and no company is removed then', async () => {
  await receive([first, { ...second, tvdis: 5 }, { ...third, idaz: '3 ', tvdis: 7 }]);
  await receive([{ ...first, idaz: undefined, tvdis: 9 }, { ...third, tvdis: 8 }]);
  expect((await idL_getDitte(db)).map(({ id_az_mrv }) => id_az_mrv)).toEqual([1, 2, 3]);
  expect(await Promise.all([1, 2, 3].map((id) => idExt_getValoreCfgPropByCodice(db, 'TVDIS', id)))).toEqual(['10', '5', '8']);
});

test('each table belongs to single companies or to all of them', async () => {
  const tables = await db.select<{ name: string }>(sql`SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name`);
  const ofCompanies = await companyRows(db);
  expect(tables.map(({ name }) => name).filter((name) => !ofCompanies.has(name))).toEqual([
    'allegato_tipo', 'art_conv_um', 'art_tp_dec', 'art_tp_dec_col', 'codici', 'confezioni', 'glossario', 'ord_decadi', 'ord_tp_dec', 'pagamenti_scad', 'tab_decadi',
  ]);
  for (const [name, rows] of ofCompanies) await db.select(sql`SELECT 1 FROM ${{ text: name, params: [] }} WHERE ${rows}`);
});

test("the language is the user's choice until the server sends a different one than before", async () => {
  const languages: string[] = [];
  const sent = async (lan?: string): Promise<void> => {
    await receive([{ ...first, lan }, { ...second, lan }]);
    languages.push(await idExt_getValoreCfgPropByCodice(db, 'LANGD'));
  };
  await sent('DE');
  expect(text('mob.G_Selan')).toBe(german['mob.G_Selan']);
  await replaceSettings(db, { LANGD: 'FR' });
  await insert(db, 'glossario', [{ chiave: 'mob.G_Selan', testo: 'Parlez !' }]);
  syncLan.value = 'S';
  await sent('DE');
  await sent();
  expect([await db.select(sql`SELECT testo FROM glossario`), syncLan.value]).toEqual([[{ testo: 'Parlez !' }], 'S']);
  await sent('IT');
  expect([await db.select(sql`SELECT testo FROM glossario`), syncLan.value, text('mob.G_Selan')]).toEqual([[], 'N', italian['mob.G_Selan']]);
  expect(languages).toEqual(['DE', 'FR', 'FR', 'IT']);
});
