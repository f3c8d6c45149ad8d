/*
 * Runs the synchronisation of contracts on a new device and checks what it leaves in the database
 * and the data folder. The switches given to serverAddress make the server answer differently or
 * break off, and a trigger makes the database refuse an insert. Where a run has to be harmless,
 * the row counts of nine tables are taken before and after it and compared as a whole.
 */
import { beforeEach, expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { syncClasses } from '#core/classes/download.ts';
import { setting, settaAziendaDefault } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { address } from '#core/server/request.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { newDevice } from '../../../test/log-in.ts';
import { importCatalogue } from './catalogue.ts';
import { downloadForms } from './configuration.ts';
import { idContHlv_syncDatiContratti } from './contracts.ts';
import { idContHlv_caricaJsonAnagrafiche, idContHlv_jsonAnagrafiche } from './people.ts';

/**
 * Assigned anew before each test, so no test sees the rows of another.
 */
let db: Database;
beforeEach(async () => {
  db = await newDevice();
});

/**
 * The order matters: counts() answers in it, and the first test replaces element 6, which is
 * per_hlv_pag.
 */
const tables = ['articoli', 'art_conv_um', 'attributi', 'pagamenti_scad', 'per_hlv_holval', 'per_hlv_pesi_molt', 'per_hlv_pag', 'per_hlv_matrice', 'codici'];
/**
 * Gives one object for each table, such as { articoli: 161 }. Promise.all keeps the order of the
 * tables whichever query ends first, so two results can be compared directly.
 */
const counts = (): Promise<object[]> =>
  Promise.all(tables.map(async (table) => ({ [table]: (await db.select<{ count: number }>({ text: `SELECT count(*) AS count FROM ${table}`, params: [] }))[0]!.count })));

// The expected counts follow from 160 suites: 161 articles are the suites and the Bolt of company
// 1, and 481 attributes are 160 × 3 classes and the one of company 1. The row that company 3
// already had for 9001 is taken over, not doubled.
test('however often the contracts are synchronised, each quota is there once, and the articles of the other companies stay', async () => {
  await insert(db, 'articoli', [{ id_articolo: '9001', id_az_mrv: 1, descr_art: 'Bolt' }, { id_articolo: '9001', id_az_mrv: 3, um_v: 'NR' }]);
  await insert(db, 'attributi', [{ id_oggetto: '9001', id_az_mrv: 1, area: 'art', cod_cls: 'HOTEL', codice: 'X' }]);
  await idContHlv_syncDatiContratti(db, 3);
  const first = await counts();
  expect(first).toMatchObject([{ articoli: 161 }, { art_conv_um: 160 }, { attributi: 481 }, { pagamenti_scad: 4 }, { per_hlv_holval: 320 }, { per_hlv_pesi_molt: 3 },
    { per_hlv_pag: 2 }, { per_hlv_matrice: 4 }, { codici: 210 }]);
  // Both companies have an article 9001. The one of company 1 keeps its description, while that of
  // company 3 becomes a suite and still has the unit NR, which the import must not clear. LIKE
  // yields 0 or 1 in SQLite.
  expect(await db.select(sql`SELECT id_az_mrv, descr_art LIKE 'Suite%' AS suite, um_v FROM articoli WHERE id_articolo = '9001' ORDER BY 1`))
    .toEqual([{ id_az_mrv: 1, suite: 0, um_v: null }, { id_az_mrv: 3, suite: 1, um_v: 'NR' }]);
  // Only the run with 'incremental' returns 'again'. The counts are compared once, after the last
  // of the three runs, so anything doubled along the way would show there.
  for (const on of [[], ['otherwise', 'talkative'], ['incremental', 'stricter']] as const) {
    address.value = serverAddress(on);
    expect(await idContHlv_syncDatiContratti(db, 3)).toBe(on.some((each) => each === 'incremental') ? 'again' : undefined);
  }
  // The table of payments is emptied and filled from each answer, so it follows the last one, from
  // 2 rows to 1. The method with() changes a copy, and the other eight counts must be equal.
  expect(await counts()).toEqual(first.with(6, { per_hlv_pag: 1 }));
});

// The expected text is that of the failure thrown when no record has the id of the company, which
// happens before anything of its configuration is stored.
test('the contracts of a company that the server refuses are not taken for synchronised', async () => {
  address.value = serverAddress(['refused-later=getDitteUtente']);
  await expect(idContHlv_syncDatiContratti(db, 2)).rejects.toThrow(text('mob.G_NessunDatoRicevuto'));
});

// Classes are written from two sides, by the import of the catalogue and by syncClasses. A class
// stored twice would lengthen the list and fail the comparison.
test('a suite has each of its classes once, also when the articles bring them anew', async () => {
  await idContHlv_syncDatiContratti(db, 3);
  await idS_getDitteUtente(db, 'art');
  await syncClasses(db, { area: 'art', company: 3, objects: [], everyone: ['9001'] });
  expect(await db.select(sql`SELECT cod_cls FROM attributi WHERE id_oggetto = '9001' ORDER BY 1`)).toEqual(['HOTEL', 'PROD', 'TIPO'].map((cod_cls) => ({ cod_cls })));
});

test('the configuration comes from the company itself, with its forms and the names of the owners, and counts at once', async () => {
  await settaAziendaDefault(db, 3);
  await idContHlv_syncDatiContratti(db, 3);
  // Read without any further loading, so the synchronisation itself must have refreshed the
  // settings in memory. The next lines download the configuration again without storing it, and
  // both settings must survive that.
  expect(setting('CONAZ')).toBe('1:104_2:105');
  await idS_getDitteUtente(db, 'conthv');
  expect(await Promise.all((['CONAZ', 'CANTHV'] as const).map((code) => idExt_getValoreCfgPropByCodice(db, code)))).toEqual(['1:104_2:105', 'MI_Milano']);
  expect(await db.select(sql`SELECT cod_ope, prodotto, delta FROM per_hlv_matrice`)).toMatchObject([{ cod_ope: 'VEN' }, { cod_ope: 'PER', delta: 0.5 }, { prodotto: 'H2' }, { prodotto: 'H1' }]);
  expect(await db.select(sql`SELECT chiave FROM codici WHERE codice <> 'DEMO01' ORDER BY 1`)).toEqual([{ chiave: 'A0' }, { chiave: 'A1' }, { chiave: 'B0' }]);
  await downloadForms({ mod_hlv: [{ cmod: 'CV9', nome: 'Contratto 2027.PDF', link: 'hlv/CV1.pdf' }] }); // documents are made with the code of their form
  // The form is saved under its code CV9, not under its nome. The file campagne.json lies in
  // Conthv itself, so it isn't among the 12.
  const forms = (await dataFolder.list('Conthv/DOC')).map(({ name }) => name);
  expect([forms.length, forms.includes('CV9.pdf')]).toEqual([12, true]);
  // Has to come before the names are asked for: the download only discards those in memory, and
  // until they are read the map is empty.
  await idContHlv_caricaJsonAnagrafiche();
  expect(idContHlv_jsonAnagrafiche().get('104')).toBeTruthy();
});

// A broken catalogue fails before its import, with the text that asks to try again. A missing form
// is told only after the import, with the name of its file, so there the catalogue was imported
// anew and has the same counts.
test.each(['cut-off=holval.json', 'missing=holval.json', 'missing=CV1.pdf'] as const)('after a download that breaks off (%s) the catalogue is whole', async (on) => {
  await idContHlv_syncDatiContratti(db, 3);
  const before = await counts();
  address.value = serverAddress([on]);
  await expect(idContHlv_syncDatiContratti(db, 3)).rejects.toThrow(on.endsWith('pdf') ? 'CV1.pdf' : 'Riprovare');
  expect(await counts()).toEqual(before);
});

test('an import that fails changes nothing; a suite that is no longer in the catalogue is removed with the next one', async () => {
  await idContHlv_syncDatiContratti(db, 3);
  const before = await counts();
  const quota = { ir: '9002', cdd: 'HV3', ca: 'H1.10.A;Suite 10 A', cs: [{ c: 'H1', d: 'Alfa', ct: 'HOTEL' }], ml: 2, ua: 'PL', ip: '1;2', di: 0, suf: 0, cst: 0, r: 0, pi: 100 };
  // Aborts at the first class that is inserted. The quota needs an entry in cs for this, or the
  // trigger might never fire.
  await db.run({ text: "CREATE TRIGGER full BEFORE INSERT ON attributi BEGIN SELECT RAISE(ABORT, 'disk full'); END", params: [] });
  await expect(importCatalogue(db, 3, { conthv: [quota] })).rejects.toThrow('disk full');
  expect(await counts()).toEqual(before);
  await db.run(sql`DROP TRIGGER full`);
  // The same quota now goes in, and as it is the whole catalogue, the 160 suites of before shrink
  // to 1.
  await importCatalogue(db, 3, { conthv: [quota] });
  const { articoli, art_conv_um, per_hlv_holval } = Object.assign({}, ...await counts()) as Record<string, number>;
  expect([articoli, art_conv_um, per_hlv_holval]).toEqual([1, 1, 1]);
  // The quota contains zeros but no null, yet three columns must be null, while rogitato keeps its
  // 0.
  expect(await db.select(sql`SELECT disp_immob, suffisso_doc, cod_stato, rogitato, sn_ctr_ann, data_fine_per FROM per_hlv_holval`))
    .toEqual([{ disp_immob: null, suffisso_doc: null, cod_stato: null, rogitato: 0, sn_ctr_ann: 'N', data_fine_per: 2 }]);
});
