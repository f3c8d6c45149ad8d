import { beforeEach, expect, test, vi } from 'vitest';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { idExt_readFileJson } from '#device/json-files.ts';
import { companies } from '../../../backoffice/answer.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { company, idL_getDitte, idL_getInfoDitta, setting, settaAziendaDefault } from '../company/company.ts';
import { idP_isDOCPR } from '../company/rights.ts';
import { address } from '../server/request.ts';
import type { Section, SettingCode } from '../setting-codes.ts';
import { idExt_getValoreCfgPropByCodice, idExt_isAppAttiva, replaceSettings } from '../settings.ts';
import { companiesIn, takeOver } from './download.ts';
import { idPra_collRelaz, listedClasses } from './stored.ts';

const [demo, second] = companies as [object, object];

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  address.value = serverAddress();
});
const receive = (sent: object[], section?: Section) => takeOver(db, companiesIn(sent), section);
const stored = (code: SettingCode, id = 1) => idExt_getValoreCfgPropByCodice(db, code, id);

test('after the login every company has its settings, and one of them is the current one', async () => {
  await receive([demo, { ...second, docpr: 'N' }]);
  expect(company.value).toMatchObject({ id: 1, code: '001', description: 'Demo Srl', environment: 'ERP', only: false });
  expect(company.value.modules).toContain('_SURF');
  expect([setting('TVDIS'), setting('MECFA'), setting('IARIC'), idP_isDOCPR()]).toEqual(['10', 'CF', '', true]);
  expect(await idL_getInfoDitta(db, 1)).toMatchObject({ syncro: 'S', azdef: 'S', localita: 'Milano', p_iva: '01234567897' });
  expect([await idExt_isAppAttiva(db, 2, '_ACCO'), await idExt_isAppAttiva(db, 1, '_ACCO')]).toEqual([true, false]);

  await settaAziendaDefault(db, 2);
  expect([company.value.description, company.value.modules.includes('_ACCO'), idP_isDOCPR()]).toEqual(['Demo Servizi Srl', true, false]);
});

test('screens see the settings of the whole app, but no secrets', async () => {
  await replaceSettings(db, { accessToken: 'secret', scad_auto: 'S' });
  await receive([{ ...demo, kygeo: 'map' }]);
  expect([setting('KYGEO'), setting('scad_auto'), setting('accessToken')]).toEqual(['map', 'S', '']);
});

test('tags start activities in each company that wants it, whichever company comes last', async () => {
  await replaceSettings(db, { RFIDB: 'N' }); // older versions of the app kept one value for all companies
  await receive([{ ...demo, rfidb: 'S' }, { ...second, rfidb: 'N' }]);
  expect(setting('RFIDB')).toBe('S');
  await settaAziendaDefault(db, 2);
  expect(setting('RFIDB')).toBe('N');
});

test('the types, payment terms and provinces for documents are stored in files', async () => {
  await receive([{ ...demo, cdd: '[]' }, { ...second, prov: { prov: [] } }]);
  expect((await idExt_readFileJson<{ prov: object[] }>('Rubrica/Anagrafica/provincie.json')).prov[0]).toMatchObject({ sigla: 'ITMI' });
  expect(await dataFolder.readText('Ordini/CodDoc/1_coddoc.json')).toBe('{ "cdd": [] } ');
  expect((await idExt_readFileJson<{ cdpabi: object[] }>('Ordini/CodPag/1_codpagabi.json')).cdpabi[0]).toMatchObject({ cdp: 'RB30' });
});

test.each<[Section, string[]]>([
  ['appver', []],
  ['maga', ['ESIST', 'FLDIS', 'CCFDA', 'GEDEC', 'GEADI', 'CCONL', 'TVDIS']],
  ['quest', ['-AMMQU', '-QVCOM', '-QCONA', 'QSTFI', 'QNODT', 'SOINT', 'SOINT_ID']],
  ['sog', ['MECFA', 'CLSSW', 'GINCA', 'CASCM']],
  ['art', ['MRICO', 'ALTCO', 'BCODE', 'RIARO', 'CASCM', 'IMART', 'IMCOL', 'IMONL']],
])('the section %s brings its own settings and those of every section', async (section, own) => {
  await receive([demo], section);
  const rights = ['-PRPGE', '-DOCPR', '-DOCSC', '-DOCST', '-LPROM'];
  const always = [...rights, 'nomeUtente', 'cognomeUtente', 'id_utente', 'PROSP', 'APPVER', 'APPCS', 'JSONP', 'versione_svn'];
  const rows = await db.select<{ codice: string }>(sql`SELECT codice FROM cfg_prop WHERE ambiente = 'P'`);
  expect(rows.map(({ codice }) => codice).toSorted()).toEqual([...always, ...own].toSorted());
  expect(await idL_getDitte(db)).toEqual([]);
});

test('the record of an older server may lack members', async () => {
  await receive([{ ...demo, lan: 'DE', tvdis: 0, dappd: 30 }]);
  await receive([demo], 'art');
  await db.run(sql`UPDATE aziende SET syncro = 'N'`);
  expect([await stored('TVDIS'), await stored('DAPPD')]).toEqual(['0', '30']);

  const blank = { tvdis: ' ', iva: ' ', cascm: [], precompilate: null, tipi_pra: '' };
  const old = { idaz: 1, codDittaErp: '001', ambiente: 'ERP', apatt: '_RUBR||_CATA', progr: 'x', prgor: 'y', ...blank };
  await receive([old]);
  await receive([old], 'art');
  expect(await Promise.all((['TVDIS', 'DAPPD', 'DEPDF_DESC', 'PRGOR', 'CASCM'] as const).map((code) => stored(code)))).toEqual(['10', '90', 'N', 'x', 'S']);
  expect(await Promise.all((['LANGD', 'versione_svn'] as const).map((code) => idExt_getValoreCfgPropByCodice(db, code)))).toEqual(['DE', '']);
  expect([company.value.modules, (await idL_getInfoDitta(db, 1))!.syncro]).toEqual([['_RUBR', '_CATA'], 'N']);
  expect((await idExt_readFileJson<{ iva: object[] }>('Ordini/CodIva/1_codiva.json')).iva).not.toEqual([]);
  expect(await db.select(sql`SELECT lungh, alter_fi, colore_in FROM cfg_bcode`)).toEqual([{ lungh: 13, alter_fi: 13, colore_in: null }]);

  await receive([{ idaz: 1, decrizione: 'Nameless' }]);
  expect(company.value).toMatchObject({ id: 1, code: '001', modules: [] });
});

test('discounts by category replace the earlier ones in every company with the code, but not those that came with the prices', async () => {
  const both = [demo, { ...second, codDittaErp: '001' }];
  await receive(both);
  await db.run(sql`INSERT INTO tab_scm (ditta, sco1, id_tab_scm) VALUES (1, 1, NULL), (1, 2, 'p'), (3, 3, NULL)`);
  await receive(both, 'sog');
  const rows = await db.select<{ row: string }>(sql`SELECT concat_ws(' ', ditta, sco1, id_cat_sog_t) AS row FROM tab_scm ORDER BY ditta, sco1`);
  expect(rows.map(({ row }) => row)).toEqual(['1 2', '1 5 A', '2 5 A', '3 3']);
});

test('a company has templates for new cases, and links between cases that are kept after a restart', async () => {
  const templates = [{ idPrecomp: 4, nomePrecomp: 'Guasto', inCarico: 0, idRisorsa: 0, isWf: 'S' }];
  await receive([{ ...demo, precompilate: templates, tipi_pra: ['A'] }, { ...second, precompilate: [], tipi_pra: ['M'], coll_relaz: [] }], 'pra');
  expect(await db.select(sql`SELECT id_ditta, nome_precompilata, in_carico, id_risorsa, is_wf FROM pratiche_precompilate`))
    .toEqual([{ id_ditta: 1, nome_precompilata: 'Guasto', in_carico: 0, id_risorsa: null, is_wf: 'S' }]);
  expect(await db.select(sql`SELECT * FROM pratiche_tipo ORDER BY id_ditta`)).toEqual([{ id_ditta: 1, codice: 'A' }, { id_ditta: 2, codice: 'M' }]);
  expect([idPra_collRelaz(1).value[0]!.descriz_verso_1, idPra_collRelaz(2).value]).toEqual(['genera', []]);
});

test('the classes and icons of articles are stored', async () => {
  const clsart = { a: { cclsart: '../C1', tiposart: 'V' }, b: { cclsart: 'C2' } };
  await receive([{ ...demo, clsart, clsart_all: 'C1' }], 'art');
  expect(await idExt_readFileJson('Articoli/Classif/1_.._C1.json')).toEqual({ clsart: clsart.a });
  expect(await idExt_readFileJson('Articoli/Classif/1_C2.json')).toEqual({ clsart: clsart.b });
  expect([listedClasses('art', 'all', 1).value, listedClasses('sog', 'all', 1).value]).toEqual(['C1', null]);
  await vi.waitFor(async () => expect(await dataFolder.list('IconeMRV/custom/catalogo')).toHaveLength(2));
});

test('after a refusal or a failing table nothing has changed', async () => {
  await receive([demo]);
  await receive([{ ...demo, tvdis: 5, errmsg: 'Licenza scaduta ' }], 'doc');
  await db.run(sql`DROP TABLE pratiche_tipo`);
  await expect(receive([{ ...demo, tvdis: 5 }])).rejects.toThrow('Error processing SQL(2): no such table: pratiche_tipo');
  expect([await stored('TVDIS'), company.value.settings.TVDIS]).toEqual(['10', '10']);
});
