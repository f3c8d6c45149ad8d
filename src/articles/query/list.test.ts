import { beforeEach, expect, test } from 'vitest';
import { company } from '#core/company/company.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Database, Sql } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql, type Query } from '#database/sql.ts';
import { amount } from '../../../test/amount.ts';
import { headerWith } from '../../../test/order.ts';
import { everybody } from '../buyer.ts';
import type { PricedArticle } from '../priced-article.ts';
import { idCat_interrogaCatalogo, type CatalogueSearch } from './catalogue.ts';
import { pricedColours } from './colours.ts';
import { idArt_estrazioneArticoli, type ArticleSearch } from './list.ts';
import { idA_elaboraArticoliRecenti, type RecentSearch } from './recent.ts';
import { storedStock } from './stock.ts';

const DAY = 86_400_000;
const document = headerWith({ id_app: 99, FCDOC: 'ORD, SALE', depositi: [{ cod: '01', desc: '' }, { cod: '02', desc: '' }], cod_ese_stag: '26', dt_fi_cons: 500 });

let db: Database;
const use = (settings: Settings): void => { company.value = { ...company.value, id: 1, code: '01', settings }; };
beforeEach(async () => {
  db = await memoryDatabase();
  use({});
  await insert(db, 'aziende', [{ id_az_mrv: 1, cod_ditta: '01', ambiente: 'E' }, { id_az_mrv: 2, cod_ditta: '02', ambiente: 'E' }]);
  const article = { id_az_mrv: 1, visibile_sn: 'S', um_v: 'PZ', tp_qta: '' };
  await insert(db, 'articoli', [
    { ...article, id_articolo: '1', cod_art: 'C', descr_art: 'Anchor 5%' },
    { ...article, id_articolo: '2', cod_art: 'B', descr_art: 'Bolt     "M8"' },
    { ...article, id_articolo: '3', cod_art: 'A', descr_art: 'Übergangsstück' },
    { ...article, id_articolo: '4', cod_art: 'D', descr_art: 'Hidden', visibile_sn: 'N' },
    { ...article, id_articolo: '1', cod_art: 'E', descr_art: 'Another company\'s', id_az_mrv: 2 },
  ]);
});

const ids = (articles: readonly PricedArticle[]): string => articles.map(({ id_articolo }) => id_articolo).join('');
const list = async (search: Partial<ArticleSearch> = {}) => ids(await idArt_estrazioneArticoli(db, { document, ...search }));
const recent = async (search: Partial<RecentSearch> = {}) => ids(await idA_elaboraArticoliRecenti(db, { document, ...search }));

test('articles are searched by code and name, and listed page by page', async () => {
  expect(await list()).toBe('123');
  expect(await list({ offset: 1, limit: 1 })).toBe('2');
  expect(await list({ search: ' b bolt "m ' })).toBe('2');
  expect(await list({ search: 'übergangsSTÜCK' })).toBe('3');
  expect(await list({ ids: sql`SELECT id_articolo FROM articoli WHERE id_articolo IN ('2', '4')` })).toBe('2');
  expect(await list({ ids: sql`SELECT 1 WHERE FALSE` })).toBe('');
  use({ RIARO: 'C' });
  expect(await list()).toBe('321');
});

test('some companies sell an article only in the seasons of its colours', async () => {
  use({ ALTCO: 'S' });
  await insert(db, 'art_colori', [['1', '25', 1], ['2', '26', 1], ['3', '26', 2]].map(([id_articolo, cod_esercizio, id_az_mrv]) =>
    ({ id_articolo: String(id_articolo), cod_esercizio: String(cod_esercizio), id_az_mrv: Number(id_az_mrv) })));
  expect(await list()).toBe('2');
});

const stock = (id_articolo: string, valore: number, row: NewRow<'magazzino'> = {}): NewRow<'magazzino'> =>
  ({ id_articolo, valore: amount(valore), id_az_mrv: 1, cod_dep: '01', cod_cont: 'ESI', tpum: 'V', um: 'PZ', whenlog: 5, ...row });

test('the stock is that of the document\'s warehouses, in the unit of sale', async () => {
  use({ ESIST: 'ESI', CCFDA: 'FUT' });
  await insert(db, 'magazzino', [
    stock('1', 0.1), stock('1', 0.2, { cod_dep: '02', whenlog: 3 }), stock('1', 50, { cod_dep: '*' }), stock('1', 50, { um: 'CF' }), stock('1', 50, { tpum: 'I' }),
    stock('1', 50, { cod_dep: '03' }), stock('2', 0, { cod_cont: 'FUT' }), stock('2', 7), stock('3', 4, { cod_cont: 'FUT' }),
  ]);
  const [first] = await storedStock(db, ['1'], document);
  expect(first).toEqual({ id_articolo: '1', disp: 0.3, whenlog_disp: 3, depositi: '01,02', disp_ccfda: 0, whenlog_disp_ccfda: 0, depositi_ccfda: '' });
  expect(await list({ onlyAvailable: true })).toBe('3');
  use({ ESIST: 'ESI' });
  expect(await list({ onlyAvailable: true })).toBe('12');
  use({});
  expect(await list({ onlyAvailable: true })).toBe('123');
});

test('stock that is planned by date counts if it comes before the season ends, and by colour', async () => {
  use({ ESIST: 'ESI', GEADI: 'S', ALTCO: 'S' });
  const total = { cod_dep: '*', tpum: 'I' };
  await insert(db, 'art_colori', [{ id_articolo: '1', id_az_mrv: 1, id_colore: '5', cod_esercizio: '26' }, { id_articolo: '2', id_az_mrv: 1, cod_esercizio: '26' }]);
  await insert(db, 'magazzino', [
    stock('1', 1, { ...total, id_colore: '5' }), stock('1', 2, { ...total, id_colore: '5', dt_inizio: 500 }), stock('1', 50, { ...total, id_colore: '5', dt_inizio: 501 }),
    stock('1', 50, { ...total, id_colore: '6' }), stock('2', 4, total), stock('2', 50, { tpum: 'I' }),
  ]);
  expect(await idArt_estrazioneArticoli(db, { document })).toMatchObject([{ disp: 3 }, { disp: 4 }]);
});

test('an agreement counts more than price lists, and spare parts have a list for everybody', async () => {
  use({ LSDEF: '9' });
  await insert(db, 'sog_listini', [{ id_soggetto: '7', id_az_mrv: 1, id_listino: '1', progressivo: 1 }]);
  await insert(db, 'listini_art', [['1', '1', 100], ['1', '9', 90], ['2', '1', 80]].map(([id_articolo, id_listino, prezzo]) =>
    ({ id_articolo: String(id_articolo), id_listino: String(id_listino), prezzo: amount(Number(prezzo)), id_az_mrv: 1, dt_inizio: 0, dt_fine: Date.now() + DAY })));
  await insert(db, 'documenti_r', [{ id_testa_app: 3, id_articolo: '2', unitario: amount(50), p1: amount(10), cod_um: 'PZ' }]);
  const nets = async (search: Partial<ArticleSearch>) => (await idArt_estrazioneArticoli(db, { document, ...search })).map(({ prezzo_vis }) => prezzo_vis);
  expect(await nets({})).toEqual(['100.00', '80.00', null]);
  expect(await nets({ spareParts: true, agreement: 3 })).toEqual(['90.00', '45.00', null]);
});

test('recent articles are those of documents like this one, with their last purchase in any document of the company', async () => {
  const at = (days: number): number => Date.now() - days * DAY;
  await insert(db, 'documenti', [
    { id_app: 1, id_doc_erp: '998', cod_doc: 'ORD', dt_ord: at(50) },
    { id_app: 2, id_doc_erp: '1002', cod_doc: 'SALE', dt_ord: at(40), nr_doc_erp: 12 },
    { id_app: 3, id_doc_erp: '1003', cod_doc: 'OFFER', dt_ord: at(5) },
    { id_app: 4, id_doc_erp: ' ', cod_doc: 'ORD', dt_ord: at(1) },
    { id_app: 5, id_doc_erp: '1001', cod_doc: 'ORD', dt_ord: at(45), id_dest: '8' },
    { id_app: 6, id_doc_erp: '1004', cod_doc: 'ORD', dt_ord: at(1), id_sogg: '8' },
    { id_app: 7, id_doc_erp: '2000', cod_doc: 'ORD', dt_ord: at(3), id_ditta: 2 },
  ].map((row) => ({ id_ditta: 1, id_sogg: '7', ...row })));
  await insert(db, 'documenti_r', ([
    [1, '1', 2, 10], [1, '1', 5, 10], [2, '1', 3, 10], [2, '1', 1, 12.5], [1, '2', 1, 10], [3, '2', 4, 10], [4, '3', 1, 10], [5, '3', 1, 10], [6, '3', 1, 10], [7, '1', 1, 9000],
  ] as const).map(([id_testa_app, id_articolo, qta, unitario]) => ({ id_testa_app, id_articolo, tipo_r: 'A', qta: amount(qta), unitario: amount(unitario) })));
  expect(await idA_elaboraArticoliRecenti(db, { document })).toMatchObject([
    { id_articolo: '1', qta_righe_tot: 11, qta_rigo: 4, prezzo_upv: 12.5, last_id_rigo_app: 4, id_app: 2, nr_doc_erp: 12, cod_doc: 'SALE' },
    { id_articolo: '2', qta_righe_tot: 1, qta_rigo: 4, cod_doc: 'OFFER' },
  ]);
  expect(await recent({ days: 30 })).toBe('2');
  use({ DAPPD: '30' });
  expect(await recent()).toBe('2');
  expect(await recent({ days: 60, search: 'anch' })).toBe('1');
  expect(await recent({ days: 60, offset: 1 })).toBe('2');
  expect(await recent({ days: 60, document: { ...document, id_dest: '8' } })).toBe('3');
  expect(await recent({ days: 60, document: { ...document, FCDOC: '' } })).toBe('');
});

test('a catalogue is read by node or as a whole, with its own prices as long as there is no customer', async () => {
  use({ ESIST: 'ESI' });
  await insert(db, 'catalogo_art', [[50, '1', 5], [51, '1', 5], [51, '3', 5], [50, '2', 6]].map(([id_catalogo, id_articolo, id_padre]) =>
    ({ id_catalogo: Number(id_catalogo), id_articolo: String(id_articolo), id_padre: Number(id_padre) })));
  await insert(db, 'listini_art', [{ id_articolo: '1', id_listino: '4', prezzo: amount(10), id_az_mrv: 1, dt_inizio: 100, dt_fine: 200 }]);
  await insert(db, 'magazzino', [stock('1', 3), stock('1', 4, { cod_dep: '09' }), stock('1', 7, { cod_dep: '*' }), stock('3', 5, { cod_dep: '*' })]);
  const search: CatalogueSearch = { catalogue: { root: 5, buyer: { ...everybody, list: '4' }, date: 150 }, document: null };
  expect(await idCat_interrogaCatalogo(db, search)).toMatchObject([{ id_articolo: '1', prezzo_vis: '10.00', disp: 7 }, { id_articolo: '3', prezzo_vis: null, disp: 5 }]);
  expect(ids(await idCat_interrogaCatalogo(db, { ...search, node: 50 }))).toBe('1');
  expect(await idCat_interrogaCatalogo(db, { ...search, catalogue: { ...search.catalogue, date: null } })).toMatchObject([{ prezzo_vis: null }, {}]);
});

test.each<[name: string, index: string, search: (db: Sql) => Promise<PricedArticle[]>]>([
  ['the list', 'id_az_mrv_visibile_sn', (db) => idArt_estrazioneArticoli(db, { document, onlyAvailable: true })],
  ['a single article', 'id_articolo', (db) => idArt_estrazioneArticoli(db, { document, ids: sql`${'1'}` })],
  ['the colours of an article', 'id_articolo', (db) => pricedColours(db, document, { id_articolo: '1', promo_attiva: false }, ['1', '2'])],
  ['the recent articles', 'id_articolo', (db) => idA_elaboraArticoliRecenti(db, { document })],
  ['a node', 'id_articolo', (db) => idCat_interrogaCatalogo(db, { document, node: 5, catalogue: { root: 1, buyer: document.buyer, date: null } })],
  ['a catalogue', 'id_az_mrv_visibile_sn', (db) => idCat_interrogaCatalogo(db, { document, catalogue: { root: 1, buyer: document.buyer, date: null } })],
])('%s finds its articles by an index and reads no whole table', async (_, index, search) => {
  use({ ESIST: 'ESI' });
  const plan: string[] = [];
  const explaining = { select: async ({ text, params }: Query) => {
    plan.push(...(await db.select<{ detail: string }>({ text: `EXPLAIN QUERY PLAN ${text}`, params })).map(({ detail }) => detail));
    return [];
  } };
  await search(explaining as unknown as Sql);
  expect(plan.find((step) => step.includes(' a USING'))).toContain(`INDEX articoli_${index}_`);
  expect(plan.filter((step) => /^SCAN (?!page$|ordered |json_each|\()/.test(step))).toEqual([]);
});
