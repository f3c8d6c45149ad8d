import { beforeEach, expect, test } from 'vitest';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import { text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { DocumentType } from './configuration.ts';
import type { DocumentHeader } from './header.ts';
import { idO_apriDocInCorso } from './open.ts';
import type { DocumentRecord } from './storage/record.ts';

const type = { cod: 'ORD', des: 'Order', cod_num: 'N1', tp_num: 'S', gumis: '12C', przum: '2', tpfir: 'C', vicos: 'S', cod_dep_abil: [{ cod: '01', desc: 'Main' }], tmpl: [{ idtpl: 1, descr: 'Own' }] };

let db: Database;
/** Customer 104 has a price list in dollars and 3 % on each row. 105 is no longer active. Prospect 9 has the terms of 104, and 8 has none. */
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1, code: '01', settings: {} };
  await writeReferenceFiles({
    idaz: 1, cdd: JSON.stringify([type] as Partial<DocumentType>[]), iva: JSON.stringify([{ idi: '3', cdi: '22', dbi: 'VAT 22%' }]),
    vsgese: JSON.stringify([{ ide: 7, idi: '2026', cdi: 'Year' }]), cdpall: JSON.stringify([{ cdp: 'CASH', psm: '5;;2' }]), tplmailerp: JSON.stringify([{ idtpl: 9, descr: 'ERP' }]),
  });
  const customer = { tipo: 'S', id_az_mrv: 1, cod_sog: 'C104', rag_soc_1: 'Rossi', rag_soc_ric: 'ROSSI', attivo_sn: 'S' };
  await insert(db, 'anasog', [{ ...customer, id_sogg: '104' }, { ...customer, id_sogg: '105', attivo_sn: 'N' }, { ...customer, tipo: 'P', id_qel: 9, cod_sog: null, rag_soc_1: 'Verdi' }, { ...customer, tipo: 'P', id_qel: 8, rag_soc_1: 'Bianchi' }]);
  await insert(db, 'info_com', [{ id_ditta: 1, id_sogg: 104, id_sco_r_p1: '3' }, { id_ditta: 1, id_sogg: 104, idProsp: 9 }]);
  await insert(db, 'listini', [{ id_listino: 2, id_ditta: 1, cod_listino: 'L', des_listino: 'L', cod_divisa: 'USD' }]);
  await insert(db, 'sog_listini', [{ id_az_mrv: 1, id_soggetto: '104', id_listino: '2', progressivo: 1 }]);
});

const stored = { id_app: 5, id_ditta: 1, id_sogg: '104', cod_doc: 'ORD', id_ese_stag: '7', dt_ord: 1000, stato: 'P', id_doc_erp: '' };

test.each<[what: string, NewRow<'documenti'>, Partial<DocumentHeader>]>([
  ['it has the settings of its type and its customer', {}, { des_doc: 'Order', cod_num: 'N1', GUMIS: '12C', VICOS: 'S', cod_ese_stag: '2026', r_sco1: '3', ragSoggetto: 'Rossi', isDocERP: false }],
  ['its type no longer exists', { cod_doc: 'OLD' }, { des_doc: '(Cod Doc non trovato - OLD)', tp_num: 'E', cod_num: null, VICOS: 'N' }],
  ['it has no VAT', { id_iva: null }, { id_iva: '-1', des_iva: '- - -' }],
  ['it has VAT, a warehouse and a payment with discounts', { id_iva: '3', cod_dep: '01 ', cod_pag: 'CASH' }, { des_iva: '22 - VAT 22%', des_dep: 'Main', pag_sco1: 5 as never, pag_sco2: 0 as never, pag_sco3: 2 as never }],
  ['it has no warehouse, but its type has only one', {}, { cod_dep: '01', des_dep: 'Main' }],
  ['its goods go to the customer itself', { id_dest: '-1', dest_rs1: 'Old' }, { id_dest: null, dest_rs1: null }],
  ['its goods go to an address that is none of the consignees', { id_dest: '', dest_rs1: 'Site' }, { id_dest: null, dest_rs1: 'Site' }],
  ['it is for a prospect', { id_sogg: null, id_prosp: 9 }, { ragSoggetto: 'Verdi' }],
  ['it is in the ERP', { id_doc_erp: 'E9', id_ese_stag: null, ese_doc_erp: '2026' }, { isDocERP: true, stato: 'T', id_ese_stag: '7', template: [{ idtpl: 9, descr: 'ERP' }] }],
  ['it is in the ERP, and its prospect has no reference customer', { id_doc_erp: 'E9', id_sogg: null, id_prosp: 8 }, { isDocERP: true, ragSoggetto: 'Bianchi' }],
  ['it is in the ERP, and its customer is no longer active', { id_doc_erp: 'E9', id_sogg: '105' }, { isDocERP: true }],
])('a document is opened: %s', async (_, changes, header) => {
  await insert(db, 'documenti', [{ ...stored, ...changes }]);
  await insert(db, 'documenti_r', [{ id_testa_app: 5 }]);
  expect(await idO_apriDocInCorso(db, { id: 5 })).toMatchObject({ id_app: 5, nuovoDoc: false, ...header });
});

test('the prices are those of the customer, in the unit of the type', async () => {
  await insert(db, 'documenti', [{ ...stored, id_sogg: null, id_prosp: 9 }]);
  expect((await idO_apriDocInCorso(db, { id: 5 }))!.buyer).toMatchObject({ customer: '104', name: 'ROSSI', list: '2', currency: 'USD', unit: '2' });
});

test('a document that is only on the server can be read, with its rows', async () => {
  const online = { id_mrv: 900, id_ditta: 1, id_sogg: '104', cod_doc: 'ORD', dt_ord: 1000, righe: [{ id_articolo: 'A' }], righe_note: [{ tipo: '', descr: 'Ring twice' }] } as DocumentRecord;
  expect(await idO_apriDocInCorso(db, { online })).toMatchObject({ id_app: null, id_mrv: 900, righe: [{ id_articolo: 'A' }], note_online: [{ descr: 'Ring twice' }], nuovoDoc: false });
  const ofStranger = { online: { ...online, id_sogg: '999' } };
  await expect(idO_apriDocInCorso(db, ofStranger)).rejects.toThrow(text('mob.G_ErrSogNonInAnag'));
  expect(await idO_apriDocInCorso(db, ofStranger, true)).toMatchObject({ id_sogg: '999' }); // technicians don't have all customers on their devices
});

test('nothing is ordered for a customer that is no longer active', async () => {
  await insert(db, 'documenti', [{ ...stored, id_sogg: '105' }]);
  await expect(idO_apriDocInCorso(db, { id: 5 })).rejects.toThrow(text('mob.Doc_SoggettoNonAttivo'));
});
