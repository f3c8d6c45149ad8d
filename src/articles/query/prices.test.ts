import { beforeEach, expect, test } from 'vitest';
import { dayOf } from '#base/dates.ts';
import { company } from '#core/company/company.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Database } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { amount } from '../../../test/amount.ts';
import { headerWith } from '../../../test/order.ts';
import { idBar_cercaBarcode } from '../barcodes/search.ts';
import type { Buyer } from '../buyer.ts';
import type { PricedArticle } from '../priced-article.ts';
import { idCat_interrogaCatalogo } from './catalogue.ts';
import { idArt_estrazioneArticoli } from './list.ts';
import { idA_elaboraArticoliRecenti } from './recent.ts';

const DAY = 86_400_000;
const today = Date.now();

/** The customer 7 has the lists 1, 2 and, without prices, 9. It bought the article A for 70 and later, in the order 1002, for 80 less 5 % and a box of it. */
let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1, code: '01', settings: {} };
  await insert(db, 'aziende', [{ id_az_mrv: 1, cod_ditta: '01', ambiente: 'E' }, { id_az_mrv: 2, cod_ditta: '02', ambiente: 'E' }]);
  await insert(db, 'articoli', [1, 2].map((id_az_mrv) => ({
    id_articolo: 'A', id_az_mrv, cod_art: 'A/1', descr_art: 'Bolt', visibile_sn: 'S', um_v: 'PZ', um2_v: 'KG', tp_qta: 'C', ctsc: 'A1',
  })));
  await insert(db, 'art_alt', [{ id_articolo: 'A', id_az_mrv: 1, tipo: 'U', cod_alternativo: '8001' }]);
  await insert(db, 'catalogo_art', [50, 51].map((id_catalogo) => ({ id_catalogo, id_articolo: 'A', id_padre: 5 })));
  await insert(db, 'sog_listini', [['2', 2], ['1', 1], ['9', 0]].map(([id_listino, progressivo]) =>
    ({ id_soggetto: '7', id_az_mrv: 1, id_listino: String(id_listino), progressivo: Number(progressivo) })));
  await insert(db, 'documenti', [[1, '998', 20], [2, '1002', 10]].map(([id_app, id_doc_erp, days]) =>
    ({ id_app: Number(id_app), id_doc_erp: String(id_doc_erp), id_ditta: 1, id_sogg: '7', cod_doc: 'ORD', dt_ord: today - Number(days) * DAY })));
  await insert(db, 'documenti_r', [
    { id_testa_app: 1, id_articolo: 'A', tipo_r: 'A', qta: amount(2), unitario: amount(70) },
    { id_testa_app: 2, id_articolo: 'A', tipo_r: 'A', qta: amount(3), unitario: amount(80), p1: amount(5) },
    { id_testa_app: 2, id_articolo: 'A', tipo_r: 'A', qta: amount(1), unitario: amount(900), cod_um: 'CF' },
  ]);
});

const price = (prezzo: number, row: NewRow<'listini_art'> = {}): NewRow<'listini_art'> =>
  ({ id_az_mrv: 1, id_articolo: 'A', dt_inizio: 1, dt_fine: today + DAY, prezzo: amount(prezzo), ...row });
const list = (id_listino: string, prezzo: number, row?: NewRow<'listini_art'>) => price(prezzo, { id_listino, ...row });
const own = (prezzo: number, row?: NewRow<'listini_art'>) => price(prezzo, { id_soggetto: '7', ...row });

interface Case {
  readonly prices?: readonly NewRow<'listini_art'>[];
  readonly document?: Partial<DocumentHeader>;
  readonly buyer?: Partial<Buyer>;
  readonly settings?: Settings;
}

/** The article in the list, among the recent articles, in the catalogue and as a barcode finds it. */
async function everywhere({ prices = [], document: changes = {}, buyer = {}, settings = {} }: Case, promotion = false): Promise<PricedArticle[]> {
  await insert(db, 'listini_art', prices);
  company.value = { ...company.value, settings: { '-DOCPR': 'S', ...settings } };
  const document = headerWith({ id_app: 99, FCDOC: 'ORD', dt_ord: today, ...changes }, { ctsc: 'C1', list: '1', listDiscounts: true, ...buyer });
  const found = await Promise.all([
    idArt_estrazioneArticoli(db, { document, promotion }),
    idA_elaboraArticoliRecenti(db, { document, promotion }),
    idCat_interrogaCatalogo(db, { document, catalogue: { root: 5, buyer: document.buyer, date: null } }),
  ]);
  expect(found.map((articles) => articles.length)).toEqual([1, 1, 1]);
  return [...found.flat(), await idBar_cercaBarcode(db, document, '8001')];
}

const matrixCase = (GESCO: number): Case => ({ prices: [list('1', 100, { sco1: amount(10) })], document: { GESCO, r_sco1: '5', cat_sog: ['K'] } });

test.each<[name: string, found: Case, net: string | null]>([
  ['no price', {}, null],
  ['a price of the customer\'s own', { prices: [list('1', 100), own(90)] }, '90.00'],
  ['the newest price of its own', { prices: [own(91, { dt_inizio: 5 }), own(90)] }, '91.00'],
  ['a price of another customer', { prices: [list('1', 100), own(90, { id_soggetto: '8' })] }, '100.00'],
  ['a price that is no longer valid', { prices: [list('1', 100), own(90, { dt_fine: today - DAY })] }, '100.00'],
  ['a price on its last day', { prices: [list('1', 100), own(90, { dt_fine: dayOf(today) })] }, '90.00'],
  ['a price that will be valid at the delivery', {
    prices: [list('1', 100), list('1', 110, { dt_inizio: today + 1 })], document: { tp_d_listino: 'C', dt_cons: today + 2 },
  }, '110.00'],
  ['the first list of the customer', { prices: [list('2', 95, { dt_inizio: 5 }), list('1', 100), list('9', 50)] }, '100.00'],
  ['the second list, if the first one lacks the article', { prices: [list('2', 95), list('9', 50)] }, '95.00'],
  ['a list that prices only play a part in elsewhere', { prices: [list('9', 50)] }, null],
  ['the price without a colour, in the unit of sale', {
    prices: [list('1', 1, { id_colore: '3', cod_um: 'PZ' }), list('1', 100, { cod_um: 'PZ' }), list('1', 2, { cod_um: 'CF' })],
  }, '100.00'],
  ['the price in the unit of sale, also if one for another unit is newer', { prices: [list('1', 10, { cod_um: 'PZ' }), list('1', 950, { cod_um: 'CF', dt_inizio: 5 })] }, '10.00'],
  ['the newest price, also if it names no unit', { prices: [list('1', 100, { cod_um: 'PZ' }), list('1', 110, { dt_inizio: 5 })] }, '110.00'],
  ['a price without an end', { prices: [list('1', 100, { dt_fine: null })] }, '100.00'],
  ['the price that follows one without an end', { prices: [list('1', 100, { dt_fine: null }), list('1', 110, { dt_inizio: 5 })] }, '110.00'],
  ['the list of the document', { prices: [list('1', 100), list('4', 85)], document: { listDoc: '4' } }, '85.00'],
  ['the list of the document, for a customer without a list', {
    prices: [list('4', 85, { sco1: amount(10) })], document: { listDoc: '4' }, buyer: { list: null, listDiscounts: false },
  }, '76.50'],
  ['the last sale', { prices: [list('1', 100)], document: { AHUPV: 'S', r_sco1: '' } }, '76.00'],
  ['the discounts of the last sale', { prices: [list('1', 100, { sco1: amount(50) })], document: { AHUPV: 'C' } }, '95.00'],
  ['the discount matrix, rule 0', matrixCase(0), '80.00'],
  ['the discount matrix, rule 1', matrixCase(1), '76.00'],
  ['the discount matrix, rule 2', matrixCase(2), '76.00'],
  ['the discount matrix, rule 3', matrixCase(3), '80.00'],
  ['discounts by class', { prices: [list('1', 100, { sco1: amount(50) })], buyer: { listDiscounts: false } }, '70.00'],
  ['discounts by class, for another list', { prices: [list('2', 100)], buyer: { listDiscounts: false } }, '75.00'],
  ['no discounts by class on a price of its own', { prices: [own(100, { sco1: amount(50) })], buyer: { listDiscounts: false } }, '50.00'],
])('the price is the same everywhere: %s', async (_, found, net) => {
  await insert(db, 'cat_art_r', [{ ditta: 1, id_cat_art_t: 'M', cod_tpcls: 'LINE', id_classif: '3' }]);
  await insert(db, 'attributi', [{ id_az_mrv: 1, area: 'art', id_oggetto: 'A', cod_cls: 'LINE', id_classif: '3' }]);
  const discounts = { ditta: 1, id_cat_sog_t: 'K', id_cat_art_t: 'M', ordinamento: 1, data_ini: 0, data_fin: 0, id_listino_base: 0 };
  await insert(db, 'tab_scm', [
    { ...discounts, id_tab_scm: '1', sco1: amount(20), data_fin: dayOf(today) }, // its last day
    { ...discounts, id_tab_scm: '2', sco1: amount(99), ordinamento: 0, data_fin: today - DAY },
    { ...discounts, id_tab_scm: '3', sco1: amount(99), ordinamento: 0, id_listino_base: 2 },
    { ...discounts, id_tab_scm: null, sco1: amount(99), ordinamento: 0 },
    { ...discounts, id_cat_sog_t: 'C1', id_cat_art_t: 'A1', sco1: amount(25), ordinamento: 2 },
    { ...discounts, id_cat_sog_t: 'C1', id_cat_art_t: 'A1', sco1: amount(30), ordinamento: 1, id_listino_base: 1 },
    { ...discounts, id_cat_sog_t: 'C1', id_cat_art_t: 'A1', sco1: amount(99), ordinamento: 0, id_tab_scm: '4' },
  ]);
  expect((await everywhere(found)).map(({ prezzo_vis }) => prezzo_vis)).toEqual([net, net, net, net]);
});

test.each<[name: string, found: Case, nets: readonly (string | null)[]]>([
  ['promotions count where the user wants them', { prices: [own(100), list('P', 60)], document: { LPROM: 'P' } }, ['60.00', '60.00', '100.00', '100.00']],
  ['only the list leaves out the prices of divisions', {
    prices: [list('1', 100), list('1', 70, { dt_inizio: 5, id_divisione: 3 })],
  }, ['100.00', '70.00', '70.00', '100.00']],
  ['in the catalogue the list of the document counts more than the own prices of a customer without lists', {
    prices: [own(90), list('4', 85)], document: { listDoc: '4' }, buyer: { list: null },
  }, ['90.00', '90.00', '85.00', '90.00']],
  ['in the catalogue the last sale has the present discounts of the customer', {
    document: { AHUPV: 'S', GESCO: 1, r_sco1: '10' },
  }, ['76.00', '76.00', '72.00', '76.00']],
])('%s', async (_, found, nets) => {
  expect((await everywhere(found, true)).map(({ prezzo_vis }) => prezzo_vis)).toEqual(nets);
});

test('second units, packagings and the rows of the document are the same everywhere', async () => {
  await insert(db, 'art_conv_um', [['01', 4, 3], ['01', 1, 4], ['02', 1, 5]].map(([cod_ditta, moltiplicatore, divisore]) =>
    ({ id_articolo: 'A', cod_ditta: String(cod_ditta), um_da: 'PZ', um_a: 'KG', moltiplicatore: amount(Number(moltiplicatore)), divisore: amount(Number(divisore)) })));
  const pack = { cod_ditta: '01', id_art_conf: '1', id_articolo: 'A', des_conf: '', tp_conf: 'Specifica', tp_um_mov: 'V', operatore: '*', coefficiente: amount(12) };
  await insert(db, 'confezioni', [
    { ...pack, cod_conf: 'BOX' }, { ...pack, cod_conf: 'BAG', sn_default: 'S' }, { ...pack, cod_conf: 'OWN', id_soggetto: 8, sn_default: 'S' },
    { ...pack, cod_conf: 'ICE', tp_um_mov: 'A', sn_default: 'S' }, { ...pack, cod_conf: 'ANY', id_articolo: '', tp_conf: 'Generica' },
  ]);
  await insert(db, 'documenti_r', [{ id_testa_app: 99, id_articolo: 'A', qta: amount(0.1), qta_base: amount(1), cod_conf: 'BOX' }]);
  const found = { prices: [list('1', 10, { valore_2: amount(25), cod_um_2: 'KG' })], document: { GUMIS: '12C', TRECONF: 'ART', tp_art_conf: 'V' }, buyer: { unit: '2' } } as const;
  const article = {
    prezzo_vis: '25.00', cod_um_prz: 'KG', operatore: '/', coeff: 4, nr_righe: 1, qta: 0.1, id_rigo_app: 4,
    nr_conf: 1, cod_conf: 'BOX', oper_conf: '*', coeff_conf: 12, um_conf: 'PZ', qta_base: 1,
  };
  const four = await everywhere(found);
  for (const each of four) expect(each).toMatchObject(article);
  await insert(db, 'documenti_r', [{ id_testa_app: 99, id_articolo: 'A', qta: amount(0.2) }]);
  for (const each of await everywhere({ ...found, prices: [] })) {
    expect(each).toMatchObject({ nr_righe: 2, qta: 0.3, id_rigo_app: null, nr_conf: 1, cod_conf: 'BAG', qta_base: null });
  }
});

test('goods that were given away, with the last sale or later, are no sale', async () => {
  await insert(db, 'documenti', [{ id_app: 3, id_doc_erp: '1003', id_ditta: 1, id_sogg: '7', cod_doc: 'ORD', dt_ord: today - DAY }]);
  await insert(db, 'documenti_r', [[2, 100], [2, 0], [3, 0]].map(([id_testa_app, unitario]) =>
    ({ id_testa_app: id_testa_app!, id_articolo: 'A', tipo_r: 'A', qta: amount(1), unitario: amount(unitario!), tp_movimento: 'O' })));
  expect((await everywhere({ document: { AHUPV: 'S' } })).map(({ prezzo_vis }) => prezzo_vis)).toEqual(['76.00', '76.00', '76.00', '76.00']);
  const document = headerWith({ id_app: 99, FCDOC: 'ORD', dt_ord: today });
  expect(await idA_elaboraArticoliRecenti(db, { document, days: 5 })).toMatchObject([{ id_app: 3, upv_trovato: 'N' }]); // since then it was only given away
});
