import { signal } from '@preact/signals-core';
import { beforeEach, expect, test } from 'vitest';
import { idO_arrotonda } from '#base/amount.ts';
import { daysAfter } from '#base/dates.ts';
import { idArt_estrazioneArticoli } from '#articles/query/list.ts';
import { writeSizes } from '#articles/variants.ts';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import type { Database } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { switchPromotion } from '#document-editor/row/promotion.ts';
import { amount } from '../../../test/amount.ts';
import { headerWith, orderWith } from '../../../test/order.ts';
import type { DocumentHeader } from '../header.ts';
import { draftAmount, priceOf, priceUnitOf, repriced } from '../rules/row-prices.ts';
import { withQuantity } from '../rules/row-quantities.ts';
import type { ColourDraft, PlainDraft } from './draft.ts';
import { idO_apriRighePerArticolo } from './open-stored.ts';
import { idO_openInsRiga } from './prepare.ts';
import { idO_insCancRapido } from './quick.ts';
import { idO_ricalcolaPrezzoRigaNoTC } from './reprice.ts';
import { idO_salvaRigaTC } from './save-colours.ts';

const today = Date.now();
const tomorrow = today + 86_400_000;

let db: Database;
/** The boots come in one size, the cable in pieces of half a kilo, the coat in red. The promotion of each costs 60. */
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1, code: '01', settings: {} };
  const article = { id_az_mrv: 1, visibile_sn: 'S', um_v: 'PZ', um2_v: '', tp_qta: '', cod_tp_taglia: '' };
  await insert(db, 'articoli', [
    { ...article, id_articolo: 'boots', cod_tp_taglia: 'T' }, { ...article, id_articolo: 'cable', um2_v: 'KG' }, { ...article, id_articolo: 'coat', sn_colore: 'S' },
  ]);
  await writeSizes(1, 'T', [{ idt: 's', ctg: 'S', pos: '1' }]);
  await writeReferenceFiles({ idaz: 1, iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22' }]) });
  await insert(db, 'documenti', [{ id_app: 5, id_ditta: 1, id_sogg: '7' }]);
  await insert(db, 'colori', [{ id_colore: 'red', id_az_mrv: 1, cod_colore: 'red', des_colore: 'Red' }]);
  await insert(db, 'art_colori', [{ id_articolo: 'coat', id_az_mrv: 1, id_colore: 'red', cod_esercizio: '', sn_sempre_ord: 'S' }]);
  await insert(db, 'art_conv_um', [{ id_articolo: 'cable', cod_ditta: '01', um_da: 'PZ', um_a: 'KG', moltiplicatore: amount(1), divisore: amount(2) }]);
  await insert(db, 'sog_listini', [{ id_az_mrv: 1, id_soggetto: '7', id_listino: '1', progressivo: 1 }]);
  await insert(db, 'listini_art', ['boots', 'cable', 'coat'].map((id_articolo) => price(60, { id_articolo, id_listino: '2' })));
});

const price = (prezzo: number, row: NewRow<'listini_art'>): NewRow<'listini_art'> => ({ id_az_mrv: 1, prezzo: amount(prezzo), cod_um: 'PZ', dt_inizio: 1, dt_fine: tomorrow, ...row });

/** The editor of a new row for ten pieces in this order. */
function editorFor(header: Partial<DocumentHeader>, unit: '1' | '2' = '1') {
  const order = orderWith({ dt_ord: today, ...header }, { list: '1', listDiscounts: true, unit });
  return {
    async begin(id: string, { promotion = false, reading = {} } = {}): Promise<PlainDraft> {
      const [article] = await idArt_estrazioneArticoli(db, { document: order.value, ids: sql`${id}`, promotion });
      return withQuantity(await idO_openInsRiga(db, order.value, { ...article!, reading }) as PlainDraft, order.value, 1, amount(10));
    },
    /** The row that the first colour becomes, or the only one. */
    async typed(id: string, options?: { readonly promotion: boolean }): Promise<PlainDraft> {
      const [article] = await idArt_estrazioneArticoli(db, { document: order.value, ids: sql`${id}`, ...options });
      const draft = await idO_openInsRiga(db, order.value, article!) as ColourDraft;
      await idO_salvaRigaTC(db, order, { ...draft, id_iva: '1', qtaColTag: draft.qtaColTag.map((entry) => ({ ...entry, qtaTot: amount(10) })) }, { interactive: false });
      const [row] = await db.select<{ id: number }>(sql`SELECT max(id_rigo_app) AS id FROM documenti_r`);
      return idO_apriRighePerArticolo(db, order.value, { row: row!.id });
    },
    async switched(row: PlainDraft): Promise<PlainDraft> {
      const draft = signal(row);
      await switchPromotion(db, { order, draft });
      return draft.value;
    },
    onAnotherDay: async (row: PlainDraft): Promise<PlainDraft> =>
      repriced(row, await idO_ricalcolaPrezzoRigaNoTC(db, order.value, { article: row.id_articolo, colour: row.id_colore, date: tomorrow })),
  };
}

test.each<[what: string, source: NewRow<'listini_art'>, header: Partial<DocumentHeader>, amounts: [rule0: number, rule1: number, rule2: number, rule3: number]]>([
  ['the price of a list', { id_listino: '1' }, {}, [950, 855, 855, 900]],
  ['the price of a list for all colours', { id_listino: '1', id_colore: null }, {}, [950, 855, 855, 900]],
  ['the price of the document\'s list', { id_listino: '4' }, { listDoc: '4' }, [950, 855, 855, 900]],
  ['the customer\'s own price', { id_soggetto: '7' }, {}, [900, 855, 855, 900]],
  ['the customer\'s own price for all colours', { id_soggetto: '7', id_colore: null }, {}, [900, 855, 855, 900]],
  ['the price of a list with a discount of the customer below 1 %', { id_listino: '1' }, { r_sco1: '0.5' }, [895.5, 895.5, 895.5, 900]],
  ['the price of a list with the discount matrix', { id_listino: '1' }, { cat_sog: ['K'] }, [800, 760, 760, 800]],
])('however a row came to %s, it costs the same', async (_, source, changes, amounts) => {
  await insert(db, 'listini_art', [['boots', null], ['cable', null], ['coat', 'red']].map(([id_articolo, id_colore]) => price(100, { id_articolo, id_colore, sco1: amount(10), ...source })));
  await insert(db, 'cat_art_r', [{ ditta: 1, id_cat_art_t: 'M', cod_tpcls: 'LINE', id_classif: '3' }]);
  await insert(db, 'attributi', ['boots', 'cable', 'coat'].map((id_oggetto) => ({ id_az_mrv: 1, area: 'art', id_oggetto, cod_cls: 'LINE', id_classif: '3' })));
  await insert(db, 'tab_scm', [{ ditta: 1, id_tab_scm: '1', id_cat_sog_t: 'K', id_cat_art_t: 'M', ordinamento: 1, sco1: amount(20) }]);
  for (const [GESCO, expected] of amounts.entries()) {
    const { begin, typed, switched, onAnotherDay } = editorFor({ GESCO, r_sco1: '5', LPROM: '2', ...changes });
    const [listed, scanned, promoted] = [await begin('cable'), await begin('boots', { reading: { cod_alt: '1', id_tag: 's' } }), await begin('cable', { promotion: true })];
    expect(draftAmount(promoted)).toBe(changes.cat_sog ? 480 : 600);
    const coloured = await begin('coat', { reading: { cod_alt: '1', id_colore: 'red' } });
    const rows = [
      listed, scanned, coloured, await typed('coat'), await typed('boots'), await switched(promoted), await switched(await switched(coloured)),
      ...await Promise.all([listed, scanned, coloured, promoted].map(onAnotherDay)),
    ];
    expect(rows.map(draftAmount)).toEqual(rows.map(() => expected));
  }
});

test.each<[what: string, sale: NewRow<'documenti_r'>, policy: string, cost: number]>([
  ['20 per kilo', { unitario: amount(20), cod_um: 'PZ', cod_um2: 'KG', tp_prezzo: 'S' }, 'S', 100],
  ['20 per piece', { unitario: amount(20), cod_um: 'PZ', cod_um2: 'KG', tp_prezzo: 'P' }, 'S', 200],
  ['20 per litre, of which nobody knows how many a piece has', { unitario: amount(20), cod_um: 'PZ', cod_um2: 'LT', tp_prezzo: 'S' }, 'SL', 1000],
  ['240 per box', { unitario: amount(240), cod_um: 'CT' }, 'SL', 1000],
])('what was sold last for %s', async (_, sale, AHUPV, cost) => {
  await insert(db, 'listini_art', [price(100, { id_articolo: 'cable', id_listino: '1' })]);
  await insert(db, 'documenti', [{ id_app: 2, id_doc_erp: '9', id_ditta: 1, id_sogg: '7', dt_ord: today }]);
  await insert(db, 'documenti_r', [{ id_testa_app: 2, id_articolo: 'cable', tipo_r: 'A', ...sale }]);
  for (const unit of ['1', '2'] as const) {
    const { begin, onAnotherDay } = editorFor({ AHUPV, GESCO: 1, r_sco1: '5' }, unit);
    const row = await begin('cable');
    expect([draftAmount(row), draftAmount(await onAnotherDay(row))]).toEqual([AHUPV === 'S' ? cost : cost * 0.95, 950]);
  }
});

test.each<[what: string, price: NewRow<'listini_art'>, unit: string, cost: number]>([
  ['20 per kilo', price(20, { cod_um: 'KG' }), 'PZ', 100],
  ['20 per kilo, and 0 per piece', price(0, { valore_2: amount(20), cod_um_2: 'KG' }), 'PZ', 100],
  ['20 per kilo, of which nobody knows how many a piece has', price(0, { valore_2: amount(20), cod_um_2: 'KG' }), 'KG', 200],
  ['240 per box, of which nobody knows how many pieces it has', price(240, { cod_um: 'CF' }), 'CF', 2400],
  ['240 per newer box, and 100 per piece', price(240, { cod_um: 'CF', dt_inizio: 5 }), 'PZ', 1000],
])('an article that costs %s', async (what, row, unit, cost) => {
  await db.run(sql`DELETE FROM listini_art`);
  if (what.includes('nobody')) await db.run(sql`DELETE FROM art_conv_um`);
  const all = [row, ...what.includes('100') ? [price(100, {})] : []];
  await insert(db, 'listini_art', [{ id_listino: '1' }, { id_soggetto: '7' }, { id_listino: '2' }].flatMap((source) => all.map((one) => ({ id_articolo: 'cable', ...one, ...source }))));
  for (const [customer, promotion] of [['7', false], ['8', false], ['7', true]] as const) {
    await db.run(sql`UPDATE listini_art SET id_soggetto = ${customer} WHERE id_soggetto IS NOT NULL`);
    const drafted = await editorFor({ LPROM: '2' }).begin('cable', { promotion });
    expect([draftAmount(drafted), drafted.cod_um]).toEqual([cost, unit]);
  }
});

test.each<[what: string, units: NewRow<'listini_art'>, conversion: boolean, shown: string]>([
  ['per second unit', { cod_um_2: 'KG' }, true, '21.00 KG'], ['per second unit, which the list does not name', {}, true, '21.00 KG'],
  ['per first unit, if nobody knows how they belong together', { cod_um_2: 'KG' }, false, '10.00 PZ'],
])('a list of articles shows the price that the row gets: %s', async (_, units, conversion, shown) => {
  if (!conversion) await db.run(sql`DELETE FROM art_conv_um`);
  await insert(db, 'listini_art', [price(10, { id_articolo: 'cable', id_listino: '1', valore_2: amount(21), ...units })]);
  const document = headerWith({}, { list: '1', listDiscounts: true, unit: '2' });
  const [listed] = await idArt_estrazioneArticoli(db, { document, ids: sql`${'cable'}` });
  const row = await idO_openInsRiga(db, document, listed!) as PlainDraft;
  expect([`${listed!.prezzo_vis} ${listed!.cod_um_prz}`, `${idO_arrotonda(priceOf(row)!, 2)} ${priceUnitOf(row)}`]).toEqual([shown, shown]);
});

test.each<[rule: number, periods: boolean, own: boolean, cost: number]>([
  [0, false, false, 950], [1, false, false, 855], [2, false, false, 855], [3, false, false, 900], [0, false, true, 900], [1, false, true, 855], [1, true, false, 950],
])('a scanned colour, with rule %d, periods %s and an own price %s, costs the same on another day and after a promotion', async (GESCO, decadi_attive, own, cost) => {
  company.value = { ...company.value, settings: { GEDEC: decadi_attive ? 'S' : 'N' } };
  await insert(db, 'ord_tp_dec', [{ cod_doc: 'OC', cod_ditta: '01', cod_tab_consegne: 'D' }]);
  await insert(db, 'ord_decadi', [{ cod_tab_consegne: 'D', cod_ditta: '01', d_consegna: tomorrow, stato: 'A' }]);
  await insert(db, 'listini_art', [price(100, { id_articolo: 'coat', id_colore: 'red', sco1: amount(10), ...own ? { id_soggetto: '7' } : { id_listino: '1' } })]);
  const { begin, switched, onAnotherDay } = editorFor({ GESCO, r_sco1: '5', decadi_attive, LPROM: '2' });
  const row = await begin('coat', { reading: { cod_alt: '1', id_colore: 'red' } });
  const promoted = await switched(row);
  expect([row, promoted, await onAnotherDay(row), await switched(promoted)].map(draftAmount)).toEqual([cost, 600, cost, cost]);
});

test.each<[what: string, header: Partial<DocumentHeader>, promotion: boolean, cost: number]>([
  ['a promotion', {}, true, 600], ['the last sale', { AHUPV: 'S' }, false, 784], ['a list with the discounts of the last sale', { AHUPV: 'C' }, false, 931],
])('the price of %s also counts for an article that is ordered by colour, however it came into the row', async (_, header, promotion, cost) => {
  await insert(db, 'listini_art', [price(100, { id_articolo: 'coat', id_colore: 'red', id_listino: '1', sco1: amount(10) })]);
  await insert(db, 'documenti', [{ id_app: 2, id_doc_erp: '9', id_ditta: 1, id_sogg: '7', dt_ord: today }]);
  await insert(db, 'documenti_r', [{ id_testa_app: 2, id_articolo: 'coat', id_colore: 'red', tipo_r: 'A', cod_um: 'PZ', unitario: amount(80), p1: amount(2) }]);
  const { begin, typed, switched } = editorFor({ GESCO: 1, r_sco1: '5', LPROM: '2', ...header });
  const scanned = await begin('coat', { promotion, reading: { cod_alt: '1', id_colore: 'red' } });
  expect([scanned, await typed('coat', { promotion }), await switched(await switched(scanned))].map(draftAmount)).toEqual([cost, cost, cost]);
});

test('a colour can be ordered that only has the price of a promotion, also by who may not decide on prices', async () => {
  const document = headerWith({ dt_ord: today, LPROM: '2' }, { list: '1', listDiscounts: true });
  for (const promotion of [true, false]) {
    const [coat] = await idArt_estrazioneArticoli(db, { document, ids: sql`${'coat'}`, promotion });
    const { qtaColTag: [red] } = await idO_openInsRiga(db, document, coat!) as ColourDraft;
    expect(red).toMatchObject(promotion ? { prezzo: 60, bloccato: 'N' } : { prezzo: 0, bloccato: 'S' });
  }
});

test('colours and sizes cost the same if they are typed or scanned, also if the goods need time and have the price of their delivery', async () => {
  for (const [id_articolo, reading] of [['coat', { id_colore: 'red' }], ['boots', { id_tag: 's' }]] as const) {
    const list = { id_articolo, id_listino: '1', dt_fine: null };
    await insert(db, 'listini_art', [price(100, list), price(120, { ...list, dt_inizio: daysAfter(today, 5) })]);
    const { begin, typed } = editorFor({ tp_d_listino: 'C', DTCON: 'S', DTCLC: 10 });
    expect([await begin(id_articolo, { reading: { cod_alt: '1', ...reading } }), await typed(id_articolo)].map(draftAmount)).toEqual([1200, 1200]);
  }
});

test('the VAT of a row is that of its price list', async () => {
  await writeReferenceFiles({ idaz: 1, iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22' }, { idi: '2', cdi: '22I', tpi: '1', pal: '22' }]) });
  await insert(db, 'listini', ['N', 'S'].map((sn_iva, i) => ({ id_listino: i + 1, id_ditta: 1, cod_listino: '', des_listino: '', sn_iva })));
  await insert(db, 'listini_art', [price(100, { id_articolo: 'cable', id_listino: '1' })]);
  const { begin, switched } = editorFor({ LPROM: '2', id_iva: '1' });
  const row = await begin('cable');
  const promoted = await switched(row);
  expect([row, promoted, await switched(promoted), await begin('cable', { promotion: true })].map(({ id_iva }) => id_iva)).toEqual(['1', '2', '1', '2']);
});

test('a promotion for another unit doesn\'t turn ten pieces into ten boxes', async () => {
  await db.run(sql`UPDATE listini_art SET cod_um = 'CF'`);
  await insert(db, 'listini_art', [price(10, { id_articolo: 'cable', id_listino: '1', cod_um: null })]);
  await insert(db, 'documenti_r', [{ id_rigo_app: 1, id_testa_app: 5, id_articolo: 'cable', cod_um: 'PZ', qta: amount(10), unitario: amount(10) }]);
  const { begin, switched, onAnotherDay } = editorFor({ LPROM: '2' });
  for (const row of [await begin('cable'), await onAnotherDay(await idO_apriRighePerArticolo(db, headerWith({}), { row: 1 }))]) {
    const promoted = await switched(row);
    expect(promoted).toMatchObject({ unitario: 60, cod_um: 'CF', qta: 0, qt2: 0 });
    expect(await switched({ ...promoted, qta: amount(3) })).toMatchObject({ unitario: 10, cod_um: 'PZ', qta: 0 });
  }
});

test('what is typed for pieces in a list is not put into a row with boxes', async () => {
  await insert(db, 'listini_art', [price(10, { id_articolo: 'cable', id_listino: '1' })]);
  await insert(db, 'documenti_r', [{ id_testa_app: 5, id_articolo: 'cable', cod_um: 'CF', qta: amount(3), unitario: amount(60), id_iva: '1' }]);
  const order = orderWith({ dt_ord: today, id_iva: '1' }, { list: '1', listDiscounts: true });
  const [article] = await idArt_estrazioneArticoli(db, { document: order.value, ids: sql`${'cable'}` });
  expect(await idO_insCancRapido(db, order, article!, { quantity: amount(12) })).toBeUndefined();
  expect(await db.select(sql`SELECT qta, cod_um FROM documenti_r`)).toEqual([{ qta: 3, cod_um: 'CF' }]);
});
