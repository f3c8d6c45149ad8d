import { signal } from '@preact/signals-core';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { dayOf } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { idArt_estrazioneArticoli } from '#articles/query/list.ts';
import { writeSizes } from '#articles/variants.ts';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { datesOf, deliveredOn } from '#document-editor/colours/deliveries.ts';
import { chooseDelivery, prepareDelivery } from '#document-editor/row/delivery.ts';
import { openColours } from '#document-editor/rows/open-colours.ts';
import { amount } from '../../../test/amount.ts';
import { orderWith } from '../../../test/order.ts';
import type { DocumentHeader, Order } from '../header.ts';
import { listEntry } from '../rules/list-entry.ts';
import { draftAmount, withPrice } from '../rules/row-prices.ts';
import { saveHeader } from '../save-header.ts';
import { rowsWithoutVat } from '../totals.ts';
import type { ColourDraft, ColourEntry, PlainDraft } from './draft.ts';
import { idO_apriRighePerArticolo } from './open-stored.ts';
import { idO_openInsRiga } from './prepare.ts';
import { idO_insCancRapido } from './quick.ts';
import { removeRow } from './remove.ts';
import { idO_RicalcolaPrezzo, idO_ricalcolaPrezzoRigaNoTC } from './reprice.ts';
import { idO_salvaRigaTC } from './save-colours.ts';
import { idO_salvaRigaNoTC } from './save-plain.ts';

const day = (date: number): number => new Date(2026, 4, date).getTime();

let db: Database;
let order: Order;
/**
 * An order for customer 7. The screw costs 10 per piece and 20 per kilo, of which a piece weighs half; it comes in boxes of 6 pieces and bags of 3 kilos. The shirt
 * is red or blue, in the sizes S and M, for 30. The gift has no price. From the 20th on everything is dearer.
 */
beforeEach(async () => {
  db = await memoryDatabase();
  use({});
  const vat = [{ idi: '1', cdi: '22', tpi: '0', pal: '22', dei: 'VAT 22' }, { idi: '2', cdi: '22I', tpi: '1', pal: '22', dei: 'VAT 22 included' }];
  await writeReferenceFiles({ idaz: 1, iva: JSON.stringify(vat) });
  await insert(db, 'listini', [{ id_listino: 1, id_ditta: 1, cod_listino: 'L', des_listino: 'L', sn_iva: 'N' }]);
  await insert(db, 'sog_listini', [{ id_az_mrv: 1, id_soggetto: '7', id_listino: '1', progressivo: 1 }]);
  const article = { id_az_mrv: 1, visibile_sn: 'S', um_v: 'PZ', cod_iva: '22', um2_v: '', tp_qta: '', cod_tp_taglia: '' };
  await insert(db, 'articoli', [
    { ...article, id_articolo: 'screw', cod_art: 'A1', descr_art: 'Screw', um2_v: 'KG', tp_qta: 'X' },
    { ...article, id_articolo: 'shirt', cod_art: 'B1', descr_art: 'Shirt', cod_tp_taglia: 'T', sn_colore: 'S' },
    { ...article, id_articolo: 'gift', cod_art: 'C1', descr_art: 'Gift' },
  ]);
  await insert(db, 'art_conv_um', [{ id_articolo: 'screw', cod_ditta: '01', um_da: 'PZ', um_a: 'KG', moltiplicatore: amount(1), divisore: amount(2) }]);
  await insert(db, 'confezioni', [['BOX', 'PZ', 6], ['BAG', 'KG', 3]].map(([cod_conf, cod_um, size]) => ({
    cod_ditta: '01', id_art_conf: '1', id_articolo: 'screw', cod_conf: String(cod_conf), des_conf: '', tp_conf: 'Specifica', tp_um_mov: 'V', cod_um: String(cod_um),
    operatore: '*', coefficiente: amount(Number(size)),
  })));
  await writeSizes(1, 'T', [{ idt: 's', ctg: 'S', pos: '1' }, { idt: 'm', ctg: 'M', pos: '2' }]);
  await insert(db, 'colori', ['red', 'blue'].map((id) => ({ id_colore: id, id_az_mrv: 1, cod_colore: id, des_colore: id })));
  await insert(db, 'art_colori', ['red', 'blue'].map((id) => ({ id_articolo: 'shirt', id_az_mrv: 1, id_colore: id, cod_esercizio: '', sn_sempre_ord: 'S' })));
  const price = (id_articolo: string, prezzo: number, id_colore: string | null = null) => [[1, 19, 1], [20, 31, 2]].map(([from, to, times]) => ({
    id_az_mrv: 1, id_listino: '1', id_articolo, id_colore, prezzo: amount(prezzo * times!), valore_2: amount(prezzo * 2 * times!), cod_um: 'PZ', cod_um_2: 'KG',
    sco1: amount(10), dt_inizio: day(from!), dt_fine: day(to!),
  }));
  await insert(db, 'listini_art', [...price('screw', 10), ...price('shirt', 30), ...price('shirt', 30, 'red'), ...price('shirt', 30, 'blue')]);
  await insert(db, 'documenti', [{ id_app: 5, id_ditta: 1, id_sogg: '7' }]);
  order = orderWith({ dt_ord: day(4), GUMIS: '12C', TRECONF: 'ART', tp_art_conf: 'V' }, { list: '1', listDiscounts: true });
});

const use = (settings: Settings): void => { company.value = { ...company.value, id: 1, code: '01', settings }; };
const write = (changes: Partial<DocumentHeader>): void => { order.value = { ...order.value, ...changes }; };
const listed = async (id: string) => (await idArt_estrazioneArticoli(db, { document: order.value, ids: sql`${id}` }))[0]!;
const prepare = async (id: string) => idO_openInsRiga(db, order.value, await listed(id));
const rows = (): Promise<DocumentiRRow[]> => db.select(sql`SELECT * FROM documenti_r ORDER BY id_rigo_app`);

/** Adds a plain row, as its editor does. */
async function add(id: string, changes: Partial<PlainDraft>): Promise<number> {
  return idO_salvaRigaNoTC(db, order, { ...await prepare(id) as PlainDraft, ...changes }, { interactive: false });
}

test('a new row has the price, VAT, units and packagings of its article', async () => {
  write({ buyer: { ...order.value.buyer, unit: '2' } });
  expect(await prepare('screw')).toMatchObject({
    cod_art: 'A1', id_iva: '1', des_iva: 'VAT 22', unitario: 10, unitario2: 20, tp_prezzo: 'S', p1: 10, p4: 0, cod_um: 'PZ', cod_um2: 'KG', operatore_um: '/', coeff_um: 2,
    confezioni: [{ cod_conf: 'BAG', um: 2 }, { cod_conf: 'BOX', um: 1 }], cod_conf: '', qta: 0, nuovaRiga: true,
  });
  await db.run(sql`UPDATE listini SET sn_iva = 'S'`);
  await db.run(sql`DELETE FROM confezioni WHERE cod_conf = 'BAG'`);
  expect(await prepare('screw')).toMatchObject({ id_iva: '2', cod_conf: 'BOX', coeff_conf: 6 });
});

test('after a barcode the row is for one colour and size', async () => {
  const reading = { cod_alt: '1', id_colore: 'blue', cod_colore: 'blue', cod_tag: 'M', qta: '03' };
  const draft = await idO_openInsRiga(db, order.value, { ...await listed('shirt'), reading }) as PlainDraft;
  expect(draft).toMatchObject({ id_colore: 'blue', id_taglia: 'm', qta: 3, unitario: 30, p1: 10, tp_prezzo: 'P' });
  await idO_salvaRigaNoTC(db, order, draft, { interactive: false });
  expect(await db.select(sql`SELECT id_taglia, qta FROM documenti_r_tg`)).toEqual([{ id_taglia: 'm', qta: 3 }]);
  expect(order.value).toMatchObject({ tot_imp: 81, tot_iva: 17.82 });
});

test.each<[string, Settings, Partial<PlainDraft>, number[]]>([
  ['equal rows stay apart', {}, {}, [2, 3]],
  ['equal rows become one', { RAGGR: 'S' }, {}, [5]],
  ['a row with another discount stays apart', { RAGGR: 'S' }, { p4: amount(1) }, [2, 3]],
  ['a packed row stays apart', { RAGGR: 'S' }, { cod_conf: 'BOX' }, [2, 3]],
  ['goods that are taken back stay apart from sold ones', { RAGGR: 'S' }, { qta: amount(-2), qt2: amount(-1) }, [2, -2]],
])('%s', async (_, settings, changes, expected) => {
  use(settings);
  await add('screw', { qta: amount(2), qt2: amount(1) });
  await add('screw', { qta: amount(3), qt2: amount(1.5), ...changes });
  expect((await rows()).map(({ qta }) => qta)).toEqual(expected);
});

test.each<[string, Partial<DocumentHeader>, 'saved' | 'refused']>([['allowed', { ACPZ0: 'S' }, 'saved'], ['refused', { ACPZ0: 'N' }, 'refused'], ['not asked about', {}, 'refused']])(
  'goods without a price are %s', async (_, header, expected) => {
    write(header);
    expect(await add('gift', { qta: amount(1) }).then(() => 'saved', () => 'refused')).toBe(expected);
    expect(await rows()).toHaveLength(expected === 'saved' ? 1 : 0);
  });

test('a row is delivered in the parts that are available', async () => {
  use({ GEADI: 'S' });
  write({ GEARO: 'S' });
  const consegne = { qta: [{ dt_inizio: null, valore: amount(4), nr_rientro: 0 }, { dt_inizio: day(9), valore: amount(10), nr_rientro: 1 }] };
  await add('screw', { qta: amount(10), qt2: amount(5), tp_prezzo: 'S', consegne });
  expect(await rows()).toMatchObject([{ qta: 4, qt2: 2, dt_consegna: null, unitario: 20 }, { qta: 6, qt2: 3, dt_consegna: day(9) }]);
  expect(order.value.tot_imp).toBe(90);
});

test('what has arrived since the stock was downloaded is there now, and nothing is delivered in the past', async () => {
  use({ GEADI: 'S' });
  await insert(db, 'magazzino', [null, day(1), Date.now() + 99_999].map((dt_inizio) => (
    { id_articolo: 'shirt', id_az_mrv: 1, id_colore: 'red', id_taglia: 's', cod_dep: '*', cod_cont: 'ESI', tpum: 'I', valore: amount(5), dt_inizio })));
  const { qtaColTag } = await prepare('shirt') as ColourDraft;
  expect(qtaColTag.find(({ id_colore }) => id_colore === 'red')!.consegne!['s']!.map(({ valore }) => valore)).toEqual([10, 5]);
});

test('if the totals can\'t be reckoned, nothing is stored', async () => {
  await add('screw', { qta: amount(1) });
  await expect(add('screw', { qta: amount(1), id_iva: '99' })).rejects.toThrow('A1 - 99');
  expect(await rows()).toHaveLength(1);
  expect(order.value.tot_imp).toBe(9);
});

test('rows whose VAT code is gone can be changed and deleted, and don\'t hinder the others; no new ones are added', async () => {
  const gone = { id_testa_app: 5, id_articolo: 'screw', cod_art: 'A1', id_iva: '99', qta: amount(1), unitario: amount(10) };
  await insert(db, 'documenti_r', [gone, gone, { ...gone, id_iva: '1' }]);
  const change = async (row: number, changes: Partial<PlainDraft>) =>
    idO_salvaRigaNoTC(db, order, { ...await idO_apriRighePerArticolo(db, order.value, { row }), ...changes }, { interactive: false });
  await change(3, { qta: amount(2) });
  await change(1, { note: 'Soon' });
  expect([(await rowsWithoutVat(db, order.value)).map(({ id_rigo_app }) => id_rigo_app), order.value.tot_imp]).toEqual([[1, 2], 20]);
  await change(1, { id_iva: '1' });
  await removeRow(db, order, 2);
  expect([await rowsWithoutVat(db, order.value), order.value.tot_imp]).toEqual([[], 30]);
  await expect(change(1, { id_iva: '99' })).rejects.toThrow('A1 - 99');
});

test.each<[typed: number, packaging: string | null, units: string, qta: number, qt2: number]>([
  [10, null, '12C', 10, 5], [10, null, '2', 20, 10], [1.234, null, '2', 2.46, 1.23], [3, 'BOX', '12C', 18, 9], [3, 'BAG', '12C', 18, 9], [3, 'BAG', '1C', 18, 9],
])('%d typed in a list, with the packaging %s and the units "%s"', async (typed, packaging, GUMIS, qta, qt2) => {
  use({ DECQU: '2' });
  write({ GUMIS });
  await idO_insCancRapido(db, order, await listed('screw'), { quantity: amount(typed), packaging });
  expect(await rows()).toMatchObject([{ qta, qt2, cod_conf: packaging, qta_base: packaging ? typed : null }]);
  await idO_insCancRapido(db, order, await listed('screw'), { quantity: amount(4) });
  expect(await rows()).toHaveLength(1);
  await idO_insCancRapido(db, order, await listed('screw'), { quantity: amount(0) });
  expect([await rows(), order.value.tot_imp]).toEqual([[], 0]);
});

test('weighed goods that are typed by the kilo are in no packaging', async () => {
  write({ GUMIS: '2C' });
  await db.run(sql`UPDATE articoli SET tp_qta = 'L'`);
  await db.run(sql`UPDATE confezioni SET sn_default = 'S' WHERE cod_conf = 'BOX'`);
  for (const packaging of [null, 'BOX', null]) {
    await idO_insCancRapido(db, order, await listed('screw'), { quantity: amount(6), packaging });
    expect(await rows()).toMatchObject([{ cod_conf: packaging, qta_base: packaging && 6 }]);
  }
});

test('a list says what a packaging contains, also if only a catalogue offers it for the article', async () => {
  await db.run(sql`UPDATE confezioni SET tp_conf = 'Generica', coefficiente = 12 WHERE cod_conf = 'BOX'`);
  expect(await listed('screw')).toMatchObject({ nr_conf: 1, cod_conf: 'BAG' });
  await insert(db, 'documenti_r', [{ id_testa_app: 5, id_articolo: 'screw', cod_um: 'PZ', qta: amount(24), cod_conf: 'BOX', qta_base: amount(2) }]);
  expect(listEntry(await listed('screw'), order.value)).toMatchObject({ quantity: 2, pack: 'x12 PZ' });
});

test.each(['12', '2'])('ten times the pieces cost ten times as much by weight, also if a download has taken away what a piece weighs, with the units "%s"', async (GUMIS) => {
  write({ GUMIS, buyer: { ...order.value.buyer, unit: '2' } });
  const row = await add('screw', { qta: amount(4), qt2: amount(2) });
  await db.run(sql`DELETE FROM art_conv_um`);
  await idO_insCancRapido(db, order, await listed('screw'), { quantity: amount(40) });
  expect(await rows()).toMatchObject([{ id_rigo_app: row, qta: 40, qt2: 20, unitario: 20, tp_prezzo: 'S' }]);
});

test('a row costs what its editor shows, also if a piece weighs more since a download; another quantity has the new weight', async () => {
  write({ buyer: { ...order.value.buyer, unit: '2' } });
  const row = await add('screw', { qta: amount(4), qt2: amount(2), p1: amount(0) });
  await db.run(sql`UPDATE art_conv_um SET divisore = 1`);
  const draft = await idO_apriRighePerArticolo(db, order.value, { row });
  const dearer = withPrice(draft, amount(30));
  await idO_salvaRigaNoTC(db, order, dearer, { interactive: false });
  expect([draftAmount(draft), draftAmount(dearer), order.value.tot_imp]).toEqual([40, 60, 60]);
  await idO_insCancRapido(db, order, await listed('screw'), { quantity: amount(5) });
  expect(order.value.tot_imp).toBe(150);
});

test('a stored row can be changed, or copied into a new one', async () => {
  const row = await add('screw', { qta: amount(12), qt2: amount(6), tp_prezzo: 'S', cod_conf: 'BOX', qta_conf: amount(2), note: 'soon' });
  expect(await idO_apriRighePerArticolo(db, order.value, { row })).toMatchObject({ id_rigo_app: row, unitario: 10, unitario2: 20, qt2: 6, cod_conf: 'BOX', coeff_conf: 6, qta_conf: 2, note: 'soon', nuovaRiga: false });
  await idO_salvaRigaNoTC(db, order, await idO_apriRighePerArticolo(db, order.value, { row, asCopy: true }), { interactive: false });
  const [one, copy] = await rows();
  expect({ ...copy, id_rigo_app: row }).toEqual(one);
});

test('a quantity that was read from a barcode is that of a new row and of a copy, and is added to a stored row', async () => {
  const row = await add('screw', { qta: amount(12), qt2: amount(6) });
  const reading = { qta: '3' };
  const open = (asCopy: boolean) => idO_apriRighePerArticolo(db, order.value, { row, asCopy, reading });
  const added = await idO_openInsRiga(db, order.value, { ...await listed('screw'), reading });
  expect([added, await open(true), await open(false)]).toMatchObject([{ qta: 3, qt2: 1.5 }, { qta: 3, qt2: 1.5 }, { qta: 15, qt2: 7.5 }]);
});

test('who opens a sent document, its rows and its header, and saves them without a change, has nothing to send', async () => {
  await add('screw', { qta: amount(12), cod_conf: 'BOX', qta_conf: amount(2) });
  const shirt = await prepare('shirt') as ColourDraft;
  await idO_salvaRigaTC(db, order, { ...shirt, qtaColTag: shirt.qtaColTag.map(colour('red', { s: 1 })) }, { interactive: false });
  await saveHeader(db, order.value);
  await db.run(sql`UPDATE documenti SET modificato_sn = 'N'`);
  const changed = async () => (await db.select<{ modificato_sn: string }>(sql`SELECT modificato_sn FROM documenti`))[0]!.modificato_sn;
  const screw = await idO_apriRighePerArticolo(db, order.value, { row: (await rows())[0]!.id_rigo_app });
  await idO_salvaRigaNoTC(db, order, screw, { interactive: false });
  await idO_salvaRigaTC(db, order, await openShirts(), { interactive: false });
  await saveHeader(db, order.value);
  expect(await changed()).toBe('N');
  await saveHeader(db, { ...order.value, suff: 'B' });
  expect(await changed()).toBe('S');
});

test.each<[dates: string, changes: Partial<DocumentHeader>]>([['plans', { DTCON: 'S', DTCLC: 0 }], ['doesn\'t plan', { DTCON: 'N' }]])(
  'a copy of an old row is not delivered in the past, also if the company %s the dates', async (_, changes) => {
    write({ ...changes, dt_cons: day(4) });
    const row = await add('screw', { qta: amount(1), dt_consegna: day(4) });
    const copy = signal(await idO_apriRighePerArticolo(db, order.value, { row, asCopy: true }));
    await prepareDelivery(db, { order, draft: copy });
    expect(copy.value.dt_consegna).toBe(dayOf(Date.now()));
  });

test('no more is taken back than the document has, neither with a copied row', async () => {
  write({ GERES: 'S' });
  await add('screw', { qta: amount(5) });
  const back = await add('screw', { qta: amount(-5) });
  const copy = await idO_apriRighePerArticolo(db, order.value, { row: back, asCopy: true });
  await expect(idO_salvaRigaNoTC(db, order, copy, { interactive: false })).rejects.toThrow(text('mob.Doc_QtaInfAltreRighe'));
  await idO_salvaRigaNoTC(db, order, { ...await idO_apriRighePerArticolo(db, order.value, { row: back }), note: 'broken' }, { interactive: false });
  expect((await rows()).map(({ qta, note }) => [qta, note])).toEqual([[5, ''], [-5, 'broken']]);
});

test('an article whose colours belong to another season is not ordered without one, and its stored rows can be opened', async () => {
  await insert(db, 'documenti_r', [{ id_testa_app: 5, id_articolo: 'shirt', id_colore: 'red', id_iva: '1', qta: amount(1) }]);
  await db.run(sql`UPDATE art_colori SET cod_esercizio = '2020'`);
  await expect(prepare('shirt')).rejects.toThrow(text('mob.Doc_InfoMancantiTagCol'));
  expect((await openShirts()).qtaColTag.map(({ cod_colore, qtaTot }) => [cod_colore, qtaTot])).toEqual([['red', 1]]);
});

test('a packaging that is no longer offered stays in its row until the quantity changes', async () => {
  const row = await add('screw', { qta: amount(12), qt2: amount(6), cod_conf: 'BOX', qta_conf: amount(2) });
  await db.run(sql`DELETE FROM confezioni`);
  const draft = await idO_apriRighePerArticolo(db, order.value, { row });
  await idO_salvaRigaNoTC(db, order, { ...draft, note: 'Soon' }, { interactive: false });
  expect(await rows()).toMatchObject([{ note: 'Soon', cod_conf: 'BOX', qta_base: 2 }]);
  await idO_insCancRapido(db, order, await listed('screw'), { quantity: amount(13) });
  expect(await rows()).toMatchObject([{ qta: 13, cod_conf: null, qta_base: null }]);
});

const colour = (id: string, sizes: Record<string, number>) => (entry: ColourEntry): ColourEntry => (entry.id_colore !== id ? entry : {
  ...entry, qtaTot: amount(Object.values(sizes).reduce((sum, quantity) => sum + quantity, 0)),
  taglie: Object.fromEntries(Object.entries(sizes).map(([size, quantity]) => [size, { qta: amount(quantity), nuovaRiga: entry.nuovaRiga }])),
});

/** Opens the stored rows of the shirt, as a tap on the first one does. */
const openShirts = async (): Promise<ColourDraft> =>
  openColours(db, order.value, { article: await listed('shirt'), row: (await rows()).find(({ id_articolo }) => id_articolo === 'shirt')!.id_rigo_app, wish: 'open' });

test('each colour becomes a row with its sizes; without a quantity it goes again', async () => {
  use({ RAGGR: 'S' });
  const draft = await prepare('shirt') as ColourDraft;
  const save = (...changes: ReturnType<typeof colour>[]) =>
    idO_salvaRigaTC(db, order, { ...draft, qtaColTag: draft.qtaColTag.map((entry) => changes.reduce((changed, change) => change(changed), entry)) }, { interactive: false });
  const sizes = async () => (await db.select<{ size: string }>(sql`
    SELECT id_colore || ' ' || id_taglia || ' ' || t.qta AS size FROM documenti_r r JOIN documenti_r_tg t USING (id_rigo_app) ORDER BY id_r_tg_app`)).map(({ size }) => size);
  await save(colour('red', { s: 1, m: 2 }), colour('blue', { s: 0, m: 4 }));
  expect([await sizes(), order.value.tot_imp]).toEqual([['blue m 4', 'red s 1', 'red m 2'], 189]);
  await save(colour('red', { s: 0, m: 1 }));
  expect(await sizes()).toEqual(['blue m 4', 'red s 1', 'red m 3']);
  const stored = await openShirts();
  await idO_salvaRigaTC(db, order, { ...stored, qtaColTag: stored.qtaColTag.map(colour('blue', { s: 0, m: 0 })).map(colour('red', { s: 0, m: 5 })) }, { interactive: false });
  expect([await sizes(), order.value.tot_imp]).toEqual([['red m 5'], 135]);
});

test('one size can be exchanged for another, in a new row and in a stored one', async () => {
  const exchange = async (draft: ColourDraft, s: number, m: number) => {
    await idO_salvaRigaTC(db, order, { ...draft, qtaColTag: draft.qtaColTag.map(colour('red', { s, m })) }, { interactive: false });
    return (await db.select<{ qta: number }>(sql`SELECT qta FROM documenti_r_tg ORDER BY id_taglia DESC`)).map(({ qta }) => qta);
  };
  expect(await exchange(await prepare('shirt') as ColourDraft, -1, 1)).toEqual([-1, 1]);
  expect(await exchange(await openShirts(), -2, 2)).toEqual([-2, 2]);
});

test('where equal rows become one, no size that is taken back vanishes in one that is sold', async () => {
  use({ RAGGR: 'S' });
  const shirt = await prepare('shirt') as ColourDraft;
  for (const sizes of [{ s: 5, m: 5 }, { s: -1, m: 1 }, { s: 1 }, { m: -2 }, { m: -1 }] as Record<string, number>[]) {
    await idO_salvaRigaTC(db, order, { ...shirt, qtaColTag: shirt.qtaColTag.map(colour('red', sizes)) }, { interactive: false });
  }
  expect(await db.select(sql`SELECT id_rigo_app AS row, group_concat(id_taglia || ' ' || t.qta) AS sizes FROM documenti_r JOIN documenti_r_tg t USING (id_rigo_app) GROUP BY 1`))
    .toEqual([{ row: 1, sizes: 's 6,m 5' }, { row: 2, sizes: 's -1,m 1' }, { row: 3, sizes: 'm -3' }]);
});

test('a colour that only has a price per box is ordered in boxes', async () => {
  await db.run(sql`UPDATE listini_art SET cod_um = 'CF' WHERE id_colore = 'red'`);
  const draft = await prepare('shirt') as ColourDraft;
  await idO_salvaRigaTC(db, order, { ...draft, qtaColTag: draft.qtaColTag.map(colour('red', { s: 1 })).map(colour('blue', { s: 1 })) }, { interactive: false });
  expect((await rows()).map(({ id_colore, cod_um }) => [id_colore, cod_um])).toEqual([['blue', 'PZ'], ['red', 'CF']]);
});

describe('a stored row keeps what the user does not change', () => {
  const stored = { id_testa_app: 5, id_testa_mrv: 9, tipo_r: 'A', cod_um: 'PZ', unitario: amount(25), tp_movimento: 'N' } as const;
  const changeRed = async (change: Partial<ColourEntry>): Promise<DocumentiRRow[]> => {
    const draft = await openShirts();
    await idO_salvaRigaTC(db, order, { ...draft, qtaColTag: draft.qtaColTag.map((entry) => (entry.id_rigo_app === 1 ? { ...entry, ...change } : entry)) }, { interactive: false });
    return rows();
  };

  test.each<[string, Settings, Partial<DocumentHeader>]>([
    ['', {}, {}], ['while its period is closed', { GEDEC: 'S' }, { DTCON: 'S', decadi_attive: true }], ['after the stock has gone', { GEADI: 'S' }, { GEARO: 'S' }],
  ])('when another colour changes %s', async (_, settings, header) => {
    use(settings);
    write(header);
    const shirts = { ...stored, id_articolo: 'shirt', cod_art: 'B1', qta: amount(2), dt_consegna: day(2) };
    await insert(db, 'documenti_r', [
      { ...shirts, id_colore: 'red', id_rigo_mrv: 71, note: 'For Ann', id_iva: '1' },
      { ...shirts, id_colore: 'blue', id_rigo_mrv: 72, note: 'For Bob', id_iva: '2', des_artsos: 'Blouse', p4: amount(5), unitario: null },
    ]);
    await insert(db, 'documenti_r_tg', [1, 2].map((id_rigo_app) => ({ id_rigo_app, id_taglia: 's', qta: amount(2) })));
    const [red, blue] = await rows();
    expect(await changeRed({ sco1: amount(50) })).toEqual([{ ...red, p1: 50 }, blue]);
  });
});

test('a row that a download has taken away meanwhile is not reported as saved', async () => {
  const draft = await idO_apriRighePerArticolo(db, order.value, { row: await add('screw', { qta: amount(12) }) });
  await insert(db, 'documenti_r', [{ id_testa_app: 5, id_articolo: 'shirt', id_colore: 'red', id_iva: '1', qta: amount(1) }]);
  const shirt = await openShirts();
  await db.run(sql`DELETE FROM documenti_r`);
  const saveRed = (quantity: number) => idO_salvaRigaTC(db, order, { ...shirt, qtaColTag: shirt.qtaColTag.map(colour('red', { s: quantity })) }, { interactive: false });
  for (const save of [() => idO_salvaRigaNoTC(db, order, draft, { interactive: false }), () => saveRed(2), () => saveRed(0)]) {
    await expect(save()).rejects.toThrow(text('mob.Doc_ChangedMeanwhile'));
  }
  expect(await db.select(sql`SELECT 1 FROM documenti_r UNION ALL SELECT 1 FROM documenti_r_tg`)).toEqual([]);
});

test('a row that is gone is not reported as deleted, and a document that is gone, or has got into the ERP, gets no rows', async () => {
  const row = await add('screw', { qta: amount(12) });
  await expect(removeRow(db, order, row + 1)).rejects.toThrow(text('mob.Doc_ChangedMeanwhile'));
  await db.run(sql`DELETE FROM documenti_r`);
  await db.run(sql`UPDATE documenti SET id_doc_erp = 'E9'`);
  await expect(add('screw', { qta: amount(1) })).rejects.toThrow(text('mob.Doc_InErp'));
  await db.run(sql`DELETE FROM documenti`);
  await expect(add('screw', { qta: amount(1) })).rejects.toThrow(text('mob.Doc_DocNonRiconosciuto'));
  expect(await rows()).toEqual([]);
});

describe('in periods', () => {
  /** Orders are delivered on the 2nd, 11th and 21st, or from the 26th on if more than 50 screws are wanted. It is the 4th. */
  beforeEach(async () => {
    vi.useFakeTimers({ now: day(4), toFake: ['Date'] });
    use({ GEDEC: 'S' });
    write({ DTCON: 'S', decadi_attive: true, DTCLC: 6, tp_d_listino: 'C' });
    await insert(db, 'ord_tp_dec', [{ cod_doc: 'OC', cod_ditta: '01', cod_tab_consegne: 'D' }]);
    await insert(db, 'tab_decadi', [{ cod_decade: 'D', cod_ditta: '01', cod_campo_cont: 'K', cod_tab_cons_alt: 'E' }, { cod_decade: 'E', cod_ditta: '01', cod_campo_cont: '' }]);
    await insert(db, 'magazzino', [['screw', null], ['shirt', 'red'], ['shirt', 'blue']].map(([id_articolo, id_colore]) =>
      ({ id_articolo: id_articolo!, id_colore: id_colore!, id_taglia: id_colore && 's', id_az_mrv: 1, cod_dep: '*', cod_cont: 'K', valore: amount(50) })));
    await insert(db, 'ord_decadi', ([['D', 2], ['D', 11], ['D', 21], ['E', 26]] as const).map(([cod_tab_consegne, date]) => ({ cod_tab_consegne, cod_ditta: '01', d_consegna: day(date), stato: 'A' })));
  });
  afterEach(() => { vi.useRealTimers(); });

  const put = async (quantity: number) => idO_insCancRapido(db, order, await listed('screw'), { quantity: amount(quantity) });

  test('a row is delivered on the date of the order, at the price of this day', async () => {
    for (const [dt_cons, delivered, price] of [[null, 11, 10], [day(21), 21, 20], [day(2), 11, 10]] as const) {
      write({ dt_cons });
      await put(1);
      expect(await rows()).toMatchObject([{ dt_consegna: day(delivered), unitario: price }]);
      const { qtaColTag } = await prepare('shirt') as ColourDraft;
      expect(qtaColTag.map(({ dt_cons, prezzo }) => [dt_cons, prezzo])).toEqual([[day(delivered), price * 3], [day(delivered), price * 3]]);
      await put(0);
    }
  });

  test.each([[10, 20], [15, 15]])('a row with more than there is comes later; a price of %d becomes %d, because only what was agreed stays', async (typed, price) => {
    write({ dt_cons: day(11) });
    await add('screw', { qta: amount(51), unitario: amount(typed) });
    expect(await rows()).toMatchObject([{ dt_consegna: day(26), unitario: price }]);
    const { qtaColTag: [entry] } = await prepare('shirt') as ColourDraft;
    const [before, after] = [{ ...entry!, prezzo: amount(typed * 3) }, { qtaTot: amount(51), taglie: { s: { qta: amount(51), nuovaRiga: true } } }];
    const dated = async (entry: ColourEntry) => ({ ...entry, ...await datesOf(db, order.value, { article: 'shirt', entry }) });
    expect(await dated({ ...before, ...after })).toMatchObject({ dt_cons: day(26), prezzo: price * 3 });
    write({ dt_cons: day(21) });
    expect(await dated({ ...before, dt_cons: null, nuovaRiga: false })).toMatchObject({ dt_cons: day(21), prezzo: price * 3 }); // it had the price of the day of the order
  });

  test('a discount of the customer that was removed from a colour doesn\'t come back when a copy moves to today', async () => {
    write({ decadi_attive: false, GESCO: 1, r_sco1: '5' });
    const { qtaColTag: [entry] } = await prepare('shirt') as ColourDraft;
    const moved = (others: ColourEntry['others']) => datesOf(db, order.value, { article: 'shirt', entry: { ...entry!, dt_cons: day(2), others: others! } });
    expect(await moved(entry!.others)).toMatchObject({ dt_cons: day(4), others: { p4: 5 } });
    expect(await moved({ p4: null, p5: null, p6: null })).toEqual({ dt_cons: day(4) });
  });

  test('a colour without a price is left out, unless the user may decide on prices', async () => {
    await db.run(sql`DELETE FROM listini_art WHERE id_articolo = 'shirt' AND ifnull(id_colore, 'red') = 'red'`);
    const draft = await prepare('shirt') as ColourDraft;
    const leftOut = await idO_salvaRigaTC(db, order, { ...draft, qtaColTag: draft.qtaColTag.map(colour('red', { s: 1 })) }, { interactive: false });
    expect([leftOut, await rows()]).toMatchObject([[{ colore: 'red', err: 1 }], []]);
  });

  test('a row keeps its price and its date if this is no longer open, but nothing is delivered too late', async () => {
    write({ dt_cons: day(21) });
    await put(1);
    await db.run(sql`UPDATE documenti_r SET unitario = 15`);
    await db.run(sql`UPDATE ord_decadi SET stato = 'C'`);
    await put(3);
    expect(await rows()).toMatchObject([{ qta: 3, dt_consegna: day(21), unitario: 15 }]); // what was agreed stays
    write({ dataKiller: day(21) });
    await expect(put(2)).rejects.toThrow('Non Ordinabile');
    expect(await rows()).toMatchObject([{ qta: 3 }]);
  });

  test('when the order is delivered on another date, its rows follow with the prices of this day, and what was agreed stays', async () => {
    write({ dt_cons: day(11), GESCO: 1, r_sco1: '5' });
    await put(1);
    await add('screw', { qta: amount(1), unitario: amount(9) });
    const shirts = await prepare('shirt') as ColourDraft;
    await idO_salvaRigaTC(db, order, { ...shirts, qtaColTag: shirts.qtaColTag.map(colour('red', { s: 1 })) }, { interactive: false });
    await insert(db, 'documenti_r', [{ id_testa_app: 5, id_articolo: 'gone', id_iva: '1', qta: amount(1), unitario: amount(7), dt_consegna: day(11) }]);
    const { tot_imp } = await saveHeader(db, { ...order.value, dt_cons: day(21), aggiornaDtConsRighe: true });
    expect((await rows()).map(({ unitario, dt_consegna }) => [unitario, dt_consegna])).toEqual([[20, day(21)], [9, day(21)], [60, day(21)], [7, day(21)]]);
    expect(tot_imp).toBe(20 * 0.855 + 7.7 + 60 * 0.95 + 7);
  });

  test('when an order without a date of delivery gets one, its rows get the prices of this day, too', async () => {
    write({ DTCON: 'N', decadi_attive: false, dt_ord: day(4), dt_cons: null });
    await put(1);
    await add('screw', { qta: amount(1), unitario: amount(9) });
    expect(await rows()).toMatchObject([{ unitario: 10, dt_consegna: null }, { unitario: 9, dt_consegna: null }]);
    await saveHeader(db, { ...order.value, dt_cons: day(21), aggiornaDtConsRighe: true });
    expect(await rows()).toMatchObject([{ unitario: 20, dt_consegna: day(21) }, { unitario: 9, dt_consegna: day(21) }]);
  });
});

test.each([[19, 10], [20, 20], [40, 0]])('on day %d of May the screw costs %d', async (date, unitario) => {
  expect((await idO_ricalcolaPrezzoRigaNoTC(db, order.value, { article: 'screw', date: day(date) })).unitario).toBe(unitario);
});

test.each<[rule: number, off: string, price: number, discounts: number[]]>([
  [0, '', 20, [10, 0, 0]],
  [0, '5', 20, [5, 0, 0]], // the customer's discounts replace those of the list, as in a new row
  [1, '5', 20, [10, 0, 0]], // they are the fourth discount
  [2, '5', 18, [5, 0, 0]],
  [3, '5', 20, [10, 0, 0]],
])('with rule %d and the customer\'s discount "%s" a row on another day has the price %d and the discounts %j', async (GESCO, r_sco1, unitario, [p1, p2, p3]) => {
  write({ GESCO, r_sco1 });
  expect(await idO_ricalcolaPrezzoRigaNoTC(db, order.value, { article: 'screw', date: day(20) })).toMatchObject({ unitario, p1, p2, p3 });
  const { prezzo, sco1 } = await idO_RicalcolaPrezzo(db, order.value, { article: 'shirt', colour: 'red', date: day(20) });
  expect([prezzo, sco1]).toEqual([unitario * 3, p1]);
});

test.each([0, 1, 2, 3])('with rule %d the customer pays what the list says, also for an article that is ordered by colour or size', async (GESCO) => {
  write({ GESCO, r_sco1: '5' });
  for (const sn_colore of ['S', 'N']) {
    await db.run(sql`UPDATE articoli SET sn_colore = ${sn_colore} WHERE id_articolo = 'shirt'`);
    const draft = await prepare('shirt') as ColourDraft;
    await idO_salvaRigaTC(db, order, { ...draft, qtaColTag: draft.qtaColTag.slice(0, 1).map((entry) => colour(entry.id_colore, { s: 1 })(entry)) }, { interactive: false });
    expect(order.value.tot_imp).toBe(Number((await listed('shirt')).prezzo_vis));
    await db.run(sql`DELETE FROM documenti_r`);
  }
});

test('goods don\'t become free because they are delivered after the last price list: they cost what they did', async () => {
  write({ DTCON: 'S', tp_d_listino: 'C' });
  const later = day(40);
  const row = { order, draft: signal({ ...await prepare('screw') as PlainDraft, qta: amount(1) }) };
  await chooseDelivery(db, row, { day: later, earliest: undefined });
  expect(row.draft.value).toMatchObject({ dt_consegna: later, unitario: 10, p1: 10 });
  const [entry] = (await prepare('shirt') as ColourDraft).qtaColTag;
  expect({ ...entry, ...await deliveredOn(db, order.value, { article: 'shirt', entry: entry!, date: later }) }).toMatchObject({ dt_cons: later, prezzo: 30, sco1: 10 });
});

test('a price that was sold with its VAT includes it again', async () => {
  await insert(db, 'documenti', [{ id_app: 8, id_ditta: 1, id_sogg: '7', id_doc_erp: '8', dt_ord: day(1) }]);
  await insert(db, 'documenti_r', [{ id_testa_app: 8, id_articolo: 'screw', tipo_r: 'A', cod_um: 'PZ', unitario: amount(12.2), id_iva: '2' }]);
  write({ AHUPV: 'S' });
  await add('screw', { qta: amount(1) });
  expect(order.value).toMatchObject({ tot_imp: 10, tot_iva: 2.2 });
});
