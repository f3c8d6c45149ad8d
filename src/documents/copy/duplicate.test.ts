import { beforeEach, expect, test } from 'vitest';
import { dayOf, daysAfter } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { writeSizes } from '#articles/variants.ts';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Database } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { DocumentiRow, DocumentiRRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { amount } from '../../../test/amount.ts';
import { openOrder } from '../header.ts';
import { readNotes, removeNotes, writeNotes } from '../storage/notes.ts';
import { idO_duplicaDocumento } from './duplicate.ts';

const today = dayOf(Date.now());

const type = { cod: 'OC', des: 'Order', cod_num: 'N1', tp_num: 'E', tp_vis: 'U', intesta_cli: 'S', gumis: '1', treconf: 'ART', gesco: 0, vicos: 'N', cod_dep_abil: [], dtclc: -1 };

let db: Database;
/** Customer 104 pays 10 for a screw and 30 for a shirt, which is red and comes in the size S. 105 is no longer active. The order 5 of the ERP has older prices. */
beforeEach(async () => {
  db = await memoryDatabase();
  await dataFolder.clear();
  deviceNumber.value = '345';
  company.value = { ...company.value, id: 1, code: '01', settings: { ACPZ0: 'S' } };
  await writeReferenceFiles({
    idaz: 1, cdd: JSON.stringify([type]), iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22', dbi: 'VAT 22%' }]), cdpall: JSON.stringify([{ cdp: 'CASH', psm: '2;;' }]),
    vsgese: JSON.stringify([{ ide: 7, idi: 'Y', cdi: 'Year', tpi: 'E', sn: 'S', dini: daysAfter(today, -9), dfine: daysAfter(today, 9) }]),
  });
  const customer = { tipo: 'S', tp_sog: 'C', id_az_mrv: 1, cod_sog: 'C104', rag_soc_1: 'Rossi', rag_soc_ric: 'ROSSI' };
  await insert(db, 'anasog', [{ ...customer, id_sogg: '104', attivo_sn: 'S' }, { ...customer, id_sogg: '105', attivo_sn: 'N' }]);
  await insert(db, 'info_com', [{ id_ditta: 1, id_sogg: 104 }]);
  await insert(db, 'listini', [{ id_listino: 2, id_ditta: 1, cod_listino: 'L', des_listino: 'L', sn_iva: 'N', fl_scon: 'S' }]);
  await insert(db, 'sog_listini', [{ id_az_mrv: 1, id_soggetto: '104', id_listino: '2', progressivo: 1 }]);
  const article = { id_az_mrv: 1, visibile_sn: 'S', um_v: 'PZ', cod_iva: '22', um2_v: '', tp_qta: '' };
  await insert(db, 'articoli', [
    { ...article, id_articolo: 'screw', cod_art: 'A1', cod_tp_taglia: '', sn_colore: 'N' }, { ...article, id_articolo: 'shirt', cod_art: 'B1', cod_tp_taglia: 'T', sn_colore: 'S' },
  ]);
  await writeSizes(1, 'T', [{ idt: 's', ctg: 'S', pos: '1' }]);
  await insert(db, 'colori', [{ id_colore: 'red', id_az_mrv: 1, cod_colore: 'red', des_colore: 'Red' }]);
  await insert(db, 'art_colori', [{ id_articolo: 'shirt', id_az_mrv: 1, id_colore: 'red', cod_esercizio: '', sn_sempre_ord: 'S' }]);
  await insert(db, 'listini_art', ([['screw', 10, null], ['shirt', 30, null], ['shirt', 30, 'red']] as const).map(([id_articolo, prezzo, id_colore]) => ({
    id_az_mrv: 1, id_listino: '2', id_articolo, id_colore, prezzo: amount(prezzo), cod_um: 'PZ', dt_inizio: 0, dt_fine: daysAfter(today, 9),
  })));
});

const row = { id_testa_app: 5, tipo_r: 'A', cod_um: 'PZ', id_iva: '1', qta: amount(4), unitario: amount(9) } as const;
const screw: NewRow<'documenti_r'> = { ...row, id_articolo: 'screw', cod_art: 'A1' };
const shirt: NewRow<'documenti_r'> = { ...row, id_articolo: 'shirt', cod_art: 'B1', id_colore: 'red' };

/** Copies the order with these rows, each with its quantities by size. */
async function copyOf(rows: readonly NewRow<'documenti_r'>[], header: NewRow<'documenti'> = {}, size = 's') {
  await insert(db, 'documenti', [{
    id_app: 5, id_ditta: 1, id_sogg: '104', cod_doc: 'OC', id_doc_erp: 'E9', ese_doc_erp: 'Y', dt_ord: 1000, dt_cons: today, cod_pag: 'CASH', tot_imp: amount(500), note: 'S', ...header,
  }]);
  await insert(db, 'documenti_r', rows.map((row, i) => ({ id_rigo_app: i + 1, ...row })));
  await insert(db, 'documenti_r_tg', rows.flatMap(({ id_colore, qta }, i) => (id_colore ? [{ id_rigo_app: i + 1, id_taglia: size, qta: qta! }] : [])));
  const { id_app, nr_doc_web, remarks } = await idO_duplicaDocumento(db, 5);
  const copied = await db.select<DocumentiRRow>(sql`SELECT * FROM documenti_r WHERE id_testa_app = ${id_app} ORDER BY id_rigo_app`);
  return { id_app, nr_doc_web, remarks, rows: copied.map(({ cod_art, qta, unitario }) => [cod_art, qta, unitario]) };
}

test('a copy has the quantities of the order at today\'s prices, and the totals that follow', async () => {
  expect(await copyOf([screw, { ...row, tipo_r: 'D', des_artsos: 'Thank you' }, shirt])).toEqual({ id_app: 6, nr_doc_web: 1, remarks: [], rows: [['A1', 4, 10], ['B1', 4, 30]] });
  const copy = { id_doc_erp: '', nr_doc_web: 1, id_ese_stag: '7', cod_pag: 'CASH', stato: 'P', note: 'N', tot_imp: 156.8, modificato_sn: 'S' }; // 160 less 2 % for cash
  expect((await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = 6`))[0]).toMatchObject(copy);
  expect(openOrder(6)!.value.tot_imp).toBe(156.8);
  expect(await db.select(sql`SELECT id_taglia, qta FROM documenti_r_tg WHERE id_rigo_app > 3`)).toEqual([{ id_taglia: 's', qta: 4 }]);
});

test.each<[what: string, id_dest: string | null, remarks: string[], kept: string | null]>([
  ['of no consignee stays', null, [], 'Building site'], ['of one that is gone does not', '9', [text('mob.Doc_DestNonRiportato')], null],
  ['of a document for the customer itself does not', '-1', [], null],
])('an address %s', async (_, id_dest, remarks, kept) => {
  expect(await copyOf([screw], { id_dest, dest_rs1: 'Building site', dest_ind: 'Via Roma 1' })).toMatchObject({ remarks });
  expect((await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = 6`))[0]).toMatchObject({ id_dest: '', dest_rs1: kept, dest_ind: kept && 'Via Roma 1' });
});

test.each<[what: string, rows: NewRow<'documenti_r'>[], size: string, remark: string]>([
  ['an article that is gone', [{ ...screw, id_articolo: 'nail', cod_art: 'C1' }], 's', `C1 : ${text('mob.Doc_ArtNonInAnag')}`],
  ['another unit', [{ ...screw, cod_um: 'KG' }], 's', `A1 : ${text('mob.Doc_UmNonCoerente')} - ( KG / PZ )`],
  ['a colour that is gone', [{ ...shirt, id_colore: 'blue' }], 's', `B1 : ${text('mob.Doc_InfoMancantiTagCol')}`],
  ['the colour of an article that has none today', [{ ...screw, id_colore: 'red' }], 's', `A1 : ${text('mob.Doc_InfoMancantiTagCol')}`],
  ['goods that only the ERP knows', [{ ...row, tipo_r: 'M', des_artsos: 'Bench, made to measure' }], 's', `Bench, made to measure : ${text('mob.Doc_RigaNonInserita')}`],
  ['a size that is gone', [shirt], 'xl', `B1 : ${text('mob.Doc_InfoMancantiTagCol')}`],
])('what can\'t be copied is left out and named: %s', async (_, rows, size, remark) => {
  expect(await copyOf([...rows, screw], {}, size)).toMatchObject({ remarks: [remark], rows: [['A1', 4, 10]] });
});

test.each<[ordered: string, copied: unknown[], remarks: string[]]>([
  ['CF', [['B1', 4, 30]], []], ['PZ', [], [`B1 : ${text('mob.Doc_UmNonCoerente')} - ( PZ / CF )`]],
])('of a colour that costs 30 per box today, 4 %s never become 4 of another unit', async (cod_um, rows, remarks) => {
  await db.run(sql`UPDATE listini_art SET cod_um = 'CF' WHERE id_articolo = 'shirt'`);
  expect(await copyOf([{ ...shirt, cod_um }])).toMatchObject({ rows, remarks });
});

test('if copying ends half-way, there is no half order that looks like a whole one', async () => {
  await db.run(sql`CREATE TEMP TRIGGER full BEFORE INSERT ON documenti_r WHEN new.cod_art = 'B1' AND new.id_testa_app <> 5 BEGIN SELECT raise(ABORT, 'disk full'); END`);
  await expect(copyOf([screw, shirt])).rejects.toThrow('disk full');
  expect(await db.select(sql`SELECT id_testa_app FROM documenti_r UNION SELECT id_app FROM documenti`)).toEqual([{ id_testa_app: 5 }]);
});

test('a copy has the texts and notes of the order and its rows, and a copy that ends half-way leaves them to no other order', async () => {
  const notes = [{ tipo: 'A', descr: 'Ring twice' }];
  await writeNotes(5, notes);
  await db.run(sql`CREATE TEMP TRIGGER full BEFORE INSERT ON documenti_r WHEN new.id_testa_app <> 5 BEGIN SELECT raise(ABORT, 'disk full'); END`);
  await expect(copyOf([{ ...screw, des_artsos: 'Steel screw', note: 'For Ann' }, { ...shirt, des_artsos: 'Blouse', note: 'For Bob' }])).rejects.toThrow('disk full');
  await db.run(sql`DROP TRIGGER full`);
  const copy = async () => {
    const { id_app } = await idO_duplicaDocumento(db, 5);
    const rows = await db.select(sql`
      SELECT d.note AS has, des_artsos, r.note FROM documenti d JOIN documenti_r r ON id_testa_app = id_app WHERE id_app = ${id_app} ORDER BY id_rigo_app`);
    return { id_app, rows, notes: await readNotes(id_app!) };
  };
  const rows = (has: string) => [{ has, des_artsos: 'Steel screw', note: 'For Ann' }, { has, des_artsos: 'Blouse', note: 'For Bob' }];
  await removeNotes(5);
  expect(await copy()).toEqual({ id_app: 6, rows: rows('N'), notes: [] });
  await writeNotes(5, notes);
  expect(await copy()).toEqual({ id_app: 7, rows: rows('S'), notes });
});

test('where a type of documents has one warehouse and no choice, its orders are copied with it', async () => {
  await writeReferenceFiles({ idaz: 1, cdd: JSON.stringify([{ ...type, cod_dep: '01', des_dep: 'Milan' }]) });
  const { id_app, remarks } = await copyOf([{ ...screw, cod_dep: '01' }], { cod_dep: '01' });
  expect(remarks).toEqual([]);
  expect(await db.select(sql`SELECT d.cod_dep AS head, r.cod_dep FROM documenti d JOIN documenti_r r ON id_testa_app = id_app WHERE id_app = ${id_app}`)).toEqual([{ head: '01', cod_dep: '01' }]);
});

test('a row that is sold by weight costs something without a second quantity, and its VAT is not charged twice', async () => {
  await db.run(sql`UPDATE articoli SET um2_v = 'KG' WHERE id_articolo = 'screw'`);
  await db.run(sql`UPDATE listini_art SET valore_2 = 20, cod_um_2 = 'KG'`);
  await db.run(sql`UPDATE listini SET sn_iva = 'S'`);
  await insert(db, 'art_conv_um', [{ id_articolo: 'screw', cod_ditta: '01', um_da: 'PZ', um_a: 'KG', moltiplicatore: amount(1), divisore: amount(2) }]);
  await writeReferenceFiles({
    idaz: 1, cdd: JSON.stringify([{ ...type, przum: '2' }]),
    iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22', dbi: 'VAT 22%' }, { idi: '2', cdi: '22I', tpi: '1', pal: '22', dbi: 'VAT 22% included' }]),
  });
  const { id_app } = await copyOf([screw]);
  expect(await db.select(sql`SELECT qta, qt2, unitario, id_iva FROM documenti_r WHERE id_testa_app = ${id_app}`)).toEqual([{ qta: 4, qt2: 2, unitario: 20, id_iva: '2' }]);
  expect(await db.select(sql`SELECT tot_imp, tot_iva FROM documenti WHERE id_app = ${id_app}`)).toEqual([{ tot_imp: 32.13, tot_iva: 7.07 }]); // 40 less 2 % for cash
});

test('what was delivered long ago is delivered on the first possible day, also if its article belongs to another season', async () => {
  company.value = { ...company.value, settings: { ...company.value.settings, ALTCO: 'S', DTCON: 'S' } };
  await writeReferenceFiles({ idaz: 1, cdd: JSON.stringify([{ ...type, dtclc: 3 }]) });
  const { id_app, remarks, rows } = await copyOf([screw], { dt_cons: daysAfter(today, -30) });
  expect([remarks, rows]).toEqual([[text('mob.Doc_DtConsRicalcolata')], [['A1', 4, 10]]]);
  expect(await db.select(sql`SELECT d.dt_cons, dt_consegna FROM documenti d JOIN documenti_r r ON id_testa_app = id_app WHERE id_app = ${id_app}`))
    .toEqual([{ dt_cons: daysAfter(today, 3), dt_consegna: daysAfter(today, 3) }]);
});

test.each<[wanted: number, seasonEnds: number, delivery: number]>([[-30, 90, 5], [9, 90, 15], [15, 90, 15], [40, 90, 25], [18, 20, 15]])(
  'where goods are delivered in periods, the copy of an order for day %i in a season until day %i is delivered on day %i, with its rows', async (wanted, seasonEnds, delivery) => {
    company.value = { ...company.value, settings: { ...company.value.settings, GEDEC: 'S', DTCON: 'S' } };
    await writeReferenceFiles({
      idaz: 1, cdd: JSON.stringify([{ ...type, vicos: 'S' }]),
      vsgese: JSON.stringify([{ ide: 7, idi: 'Y', cdi: 'Year', tpi: 'E', sn: 'S', dini: daysAfter(today, -9), dfine: daysAfter(today, 9), dic: today, dfc: daysAfter(today, seasonEnds) }]),
    });
    await insert(db, 'ord_tp_dec', [{ cod_doc: 'OC', cod_ditta: '01', cod_tab_consegne: 'A' }]);
    await insert(db, 'ord_decadi', [5, 15, 25].map((days) => ({ cod_tab_consegne: 'A', cod_ditta: '01', d_consegna: daysAfter(today, days), stato: 'A' })));
    const { id_app, remarks } = await copyOf([screw], { dt_cons: daysAfter(today, wanted) });
    expect(await db.select(sql`SELECT d.dt_cons, dt_consegna FROM documenti d JOIN documenti_r r ON id_testa_app = id_app WHERE id_app = ${id_app}`))
      .toEqual([{ dt_cons: daysAfter(today, delivery), dt_consegna: daysAfter(today, delivery) }]);
    expect(remarks).toEqual(wanted === delivery ? [] : [text('mob.Doc_DtConsRicalcolata')]);
  },
);

test('a colour without a price is left out, unless the user may decide on prices', async () => {
  await db.run(sql`DELETE FROM listini_art WHERE id_articolo = 'shirt'`);
  const { remarks, rows } = await copyOf([shirt]);
  expect([rows, remarks]).toEqual([[], [expect.stringContaining(text('mob.Doc_ArtNonOrd'))]]);
});

test.each<[NewRow<'documenti'>, Parameters<typeof text>[0]]>([
  [{ ese_doc_erp: 'X' }, 'mob.Doc_EseStagNonTrovato'], [{ cod_pag: null }, 'mob.Doc_PagNonTrovato'], [{ cod_doc: 'FT' }, 'mob.Doc_CodDocNonTrovato'],
  [{ id_sogg: '105' }, 'mob.Doc_SoggettoNonAttivo'],
])('an order with %j can\'t be copied', async (header, reason) => {
  await expect(copyOf([screw], header)).rejects.toThrow(text(reason));
  expect(await db.select(sql`SELECT id_app FROM documenti`)).toEqual([{ id_app: 5 }]);
});
