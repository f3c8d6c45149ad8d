import { beforeEach, expect, test } from 'vitest';
import type { PricedArticle } from '#articles/priced-article.ts';
import { momentAt } from '#base/dates.ts';
import type { CaseListRow } from '#cases/case.ts';
import { datiSog, idRubr_inizializzaCardDetail } from '#contacts/opened.ts';
import { idRubr_getAnagrafica, type Party } from '#contacts/subject.ts';
import { company } from '#core/company/company.ts';
import { idO_updateDataPuntuale } from '#core/last-sync.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { DocumentType } from '#documents/configuration.ts';
import { idO_getInfoAz } from '#documents/exchange/information.ts';
import { pageOf } from '#ui/source.ts';
import { vatId } from '../../../backoffice/documents/configuration.ts';
import { answerAlerts } from '../../../test/alerts.ts';
import { amount } from '../../../test/amount.ts';
import { logIn } from '../../../test/log-in.ts';
import { choicesFor } from '../billing/choices.ts';
import type { Installation } from '../tree/node.ts';
import { readWork, type AgreedWork, type StoredWork } from './list.ts';
import { idImp_creaRicambioImp, rowFrom, setArticolo } from './new-row.ts';
import { idImp_cercaRicambi, mayChoosePart, partOf } from './part-prices.ts';
import { placeFor, type WorkPlace } from './place.ts';
import { amountsOf } from './rules/amounts.ts';
import { storedDepot } from './rules/depots.ts';
import { canSave, minutesPerUnit, withTimes } from './rules/work-row.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await logIn(db);
  await idO_getInfoAz(db);
  await insert(db, 'listini', [{ id_ditta: 1, id_listino: 1, sn_iva: 'N' }, { id_ditta: 1, id_listino: 2, sn_iva: 'S' }]);
});

const place = (settings: Settings = {}, party: { subject?: object; terms?: object } = {}): WorkPlace => ({
  head: { id_ditta: 1, id_pratica_t: 5 } as CaseListRow, party: { subject: {}, terms: {}, ...party } as Party, settings, node: 7,
  texts: { installation: '', groups: '', components: '' }, agreement: undefined,
});
const article = (own: Partial<PricedArticle> = {}): PricedArticle =>
  ({ id_articolo: '1001', um_v: 'PZ', sn_magazzino: 'S', cod_iva: '10', id_listino_std: 1, prezzo: 8, sco1: 10, ...own }) as unknown as PricedArticle;
const vat = (code: string): number => Number(vatId(1, code));
const forCases = { DOIVA: 'S', ARIVA: 'S' };

test.each<[string, Settings, Partial<PricedArticle>, customer: string, ofCases: number | null, expected: number | null]>([
  ['that of the article', {}, {}, '', null, vat('10')],
  ['that of the customer', {}, {}, vatId(1, '22'), null, vat('22')],
  ['the same rate, but included in the price', {}, { id_listino_std: 2 as never }, vatId(1, '22'), null, vat('22I')],
  ['the one that the customer has for cases', forCases, {}, vatId(1, '22'), vat('E15'), vat('E15')],
  ['none, because the server decides on it', forCases, {}, vatId(1, '22'), null, null],
])('the VAT of a new row: %s', async (_, settings, own, sogivid, id_iva_pra_man, expected) => {
  const party = { subject: { id_iva_pra_man }, terms: { sogivid } };
  expect((await idImp_creaRicambioImp(db, place(settings, party), 'R', article(own))).id_iva).toBe(expected);
});

test('an hour and a half costs one and a half times the price per hour, also if the article is sold by the minute', async () => {
  const settings = { PRAHH: 'ORE:O,MIN:M' };
  const row = await idImp_creaRicambioImp(db, place(settings), 'F', article({ um_v: 'MIN', cod_um: 'ORE', prezzo: amount(60), sco1: amount(0) }));
  const [begin, end] = [8 * 60, 9 * 60 + 30].map((minutes) => momentAt(row.data_operazione!, minutes)) as [number, number];
  const done = withTimes(row, { ora_inizio: begin, ora_fine: end }, minutesPerUnit(row, settings)!)!;
  expect([done.um, done.qta, amountsOf(done).net]).toEqual(['ORE', 1.5, 90]);
});

test('labour that becomes labour of another kind lasts as long as before: the lunch break is not charged', async () => {
  const here = place({ PRAHH: 'ORE:O,MIN:M' });
  const labour = await idImp_creaRicambioImp(db, here, 'F', article({ um_v: 'ORE' }));
  const [begin, end] = [8 * 60, 17 * 60].map((minutes) => momentAt(labour.data_operazione!, minutes)) as [number, number];
  const day = { ...withTimes(labour, { ora_inizio: begin, ora_fine: end }, 60)!, qta: 8 };
  expect(await setArticolo(db, here, day, article({ um_v: 'ORE' }))).toMatchObject({ ora_inizio: begin, ora_fine: end, qta: 8 });
  expect((await setArticolo(db, here, day, article({ um_v: 'MIN' }))).qta).toBe(480);
});

test('a row that is opened again keeps what was chosen by hand, until it gets another article', async () => {
  const settings = { DPRIC: 'A;B', DPRIC_DESC: 'Main;Van' };
  const stored = { id_pratica_art_app: 3, id_iva: vat('4'), importo: 5, cod_deposito: 'B', des_deposito: 'Van', des_art_sost: 'Fine filter', sn_doc_generato: 'N' } as unknown as StoredWork;
  const opened = await rowFrom(db, place(settings), stored, article());
  expect(opened).toMatchObject({ id_iva: vat('4'), importo: 5, cod_deposito: 'B' });
  expect(await setArticolo(db, place(settings), opened, article())).toMatchObject({ id_iva: vat('10'), importo: 8, p1: 10, cod_deposito: 'B', des_art_sost: null });
  expect(await rowFrom(db, place(settings), { ...stored, cod_deposito: null }, article())).toMatchObject({ des_deposito: 'Main' });
});

test('work whose article was withdrawn is opened with what it has, and can be corrected', async () => {
  company.value = { ...company.value, id: 1 };
  await insert(db, 'articoli', [{ id_articolo: '1', id_az_mrv: 1, cod_art: 'OLD', visibile_sn: 'N', um_v: 'PZ' }]);
  await insert(db, 'pratiche_art_matr', [{ id_pratica_art_app: 3, matricola: 'SN-1' }]);
  const settings = { BLDIS: 'B', DPRIC: 'A;B' };
  const stored = { id_pratica_art_app: 3, id_articolo: 2, qta: 2, um: 'PZ', cod_deposito: 'C', des_deposito: 'Old' } as unknown as StoredWork;
  expect(await partOf(db, place(settings), { ...stored, id_articolo: 1 })).toMatchObject({ cod_art: 'OLD' });
  const opened = await rowFrom(db, place(settings), stored, await partOf(db, place(settings), stored));
  expect(opened).toMatchObject({ qta: 2, article: { sn_matricole: 'S' } });
  expect([canSave(opened, settings), storedDepot(opened, settings)]).toEqual([{ canSave: true }, { cod_deposito: 'C', des_deposito: 'Old' }]);
});

test('a row of the agreement keeps its terms, and says which depot it means', async () => {
  const agreed = { tipo_rigo: 'R', qta: 2, importo: 50, p1: 5, id_rigo_erp: 31, id_iva: vat('22'), cod_deposito: 'B' } as unknown as AgreedWork;
  expect(await rowFrom(db, place({ DPRIC: 'A;B', DPRIC_DESC: 'Main;Van' }), agreed, article())).toMatchObject({
    id_pratica_art_app: null, id_pratica_imp_r: 7, qta: 2, importo: 50, p1: 5, rif_id_doc_r: 31, id_iva: vat('22'), cod_deposito: 'B', des_deposito: 'Van',
  });
});

test('work and its bill have the terms of the case’s customer, whoever is opened in the address book meanwhile', async () => {
  company.value = { ...company.value, id: 1 };
  await insert(db, 'anasog', ['104', '105'].map((id_sogg) => ({ tipo: 'S', id_az_mrv: 1, id_sogg, rag_soc_1: id_sogg })));
  await insert(db, 'info_com', [
    { id_ditta: 1, id_sogg: 104, cod_pagamento: 'RB30', iva_sogg: vatId(1, '4') }, { id_ditta: 1, id_sogg: 105, cod_pagamento: 'CASH', iva_sogg: vatId(1, '22') },
  ]);
  await insert(db, 'articoli', [{ id_articolo: 'A', id_az_mrv: 1, visibile_sn: 'S', um_v: 'PZ' }]);
  await insert(db, 'listini_art', ([['104', 10], ['105', 20]] as const).map(([id_soggetto, price]) =>
    ({ id_az_mrv: 1, id_articolo: 'A', id_soggetto, dt_inizio: 0, dt_fine: 9e12, prezzo: amount(price) })));
  const open = () => placeFor(db, { head: { id_ditta: 1, id_pratica_t: 5, id_soggetto: '104' } as CaseListRow, settings: {}, installation: { head: {} } as Installation });

  const ofCase = await open();
  await idRubr_inizializzaCardDetail(db, (await idRubr_getAnagrafica(db, 'S', '105', 1))[0]!);
  expect(await idImp_creaRicambioImp(db, ofCase, 'R', await partOf(db, ofCase, { id_articolo: 'A' } as AgreedWork) as PricedArticle)).toMatchObject({ importo: 10, id_iva: vat('4') });
  expect((await choicesFor(db, ofCase, {} as DocumentType)).payments).toContainEqual(['RB30', expect.stringContaining('(Default)')]);
  company.value = { ...company.value, settings: { '-PAGAM': 'S' } }; // in another company the user may choose the payment terms
  expect((await choicesFor(db, ofCase, {} as DocumentType)).mayPay).toBe(false);
  await open();
  expect(datiSog.value?.id_sogg).toBe('105');
});

test.each<[what: string, row: object, taken: object]>([
  ['a price per piece', { qta: amount(10), cod_um: 'PZ', unitario: amount(50) }, { um: 'PZ', qta: 10, importo: 50 }],
  ['a price per kilo', { qta: amount(10), cod_um: 'PZ', qt2: amount(5), cod_um2: 'KG', tp_prezzo: 'S', unitario: amount(50) }, { um: 'KG', qta: 5, importo: 50 }],
  ['a price per carton', { qta: amount(3), cod_um: 'CT', unitario: amount(50) }, { um: 'CT', qta: 3, importo: 50 }],
])('whoever takes over or searches for what was agreed gets it on these terms, whatever else the customer has: %s', async (_, row, taken) => {
  company.value = { ...company.value, id: 1 };
  await insert(db, 'articoli', [{ id_articolo: 'A', id_az_mrv: 1, visibile_sn: 'S', um_v: 'PZ', um2_v: 'KG', cod_iva: '22' }]);
  await insert(db, 'attributi', [{ id_az_mrv: 1, area: 'art', id_oggetto: 'A', cod_cls: 'C1', codice: '1' }]);
  await insert(db, 'sog_listini', [{ id_az_mrv: 1, id_soggetto: '104', id_listino: '2', progressivo: 1 }]); // its prices include VAT
  await insert(db, 'listini_art', [{ id_az_mrv: 1, id_articolo: 'A', id_listino: '2', dt_inizio: 0, dt_fine: 9e12, prezzo: amount(70) }]);
  await insert(db, 'documenti', [{ id_app: 9, id_ditta: 1, id_sogg: '104', id_doc_erp: '5', cod_doc: 'CON' }]);
  await insert(db, 'documenti_r', [{ id_testa_app: 9, id_articolo: 'A', id_rigo_erp: 31, p1: amount(20), p4: amount(3), id_iva: vatId(1, '10'), des_artsos: 'Yearly service', ...row }]);
  const [agreement] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti`);
  const of = (PZACC: string): WorkPlace => ({ ...place({ TPRIM: 'U', CARIC: 'C1', VARIC: '1', PZACC }, { subject: { tipo: 'S', id_sogg: '104' }, terms: { sr1: '5' } }), agreement });
  const terms = { p1: 20, p4: 3, id_iva: vat('10'), des_art_sost: 'Yearly service', rif_id_doc_r: 31 };
  const [listed] = (await readWork(db, of('N')))[0]!.rows;
  expect(await rowFrom(db, of('N'), listed!, await partOf(db, of('N'), listed!))).toMatchObject({ ...taken, ...terms });
  const { records: [found] } = await pageOf(await idImp_cercaRicambi(db, of('S'), { search: '', type: 'R', value: '' }), 0, 1);
  expect(await idImp_creaRicambioImp(db, of('S'), 'R', found!)).toMatchObject({ importo: 50, ...terms });
});

test('until the documents of the customer have come, the user is told that agreed prices may be missing, unless there are none', async () => {
  company.value = { ...company.value, id: 1, modules: ['_DOCU'] };
  const alerts = answerAlerts();
  const asked = async (settings: Settings, agreement?: DocumentiRow): Promise<boolean> => {
    const before = alerts.mock.calls.length;
    const empty = place(settings, { subject: { tipo: 'S', id_sogg: '104' } });
    await mayChoosePart(db, { ...empty, head: { ...empty.head, id_soggetto: '104' }, agreement });
    return alerts.mock.calls.length > before;
  };
  const agreed = { PZACC: 'S' };
  expect(await asked(agreed)).toBe(false); // the company has no agreements
  await insert(db, 'cfg_doc_accordi', [{ id_ditta: 1, cod_doc_erp: 'OC' }]);
  expect([await asked(agreed), await asked({ PZACC: 'N' }), await asked(agreed, { id_app: 9 } as DocumentiRow)]).toEqual([true, false, false]);
  await idO_updateDataPuntuale(db, { area: '_DOCU', tp_object: 'SOG_S', id_object: '104', id_ditta: 1, whenlog: Date.now() });
  expect(await asked(agreed)).toBe(false);
});
