import { signal } from '@preact/signals-core';
import { beforeEach, expect, test } from 'vitest';
import { dayOf, daysAfter } from '#base/dates.ts';
import { idArt_estrazioneArticoli } from '#articles/query/list.ts';
import { idA_elaboraArticoliRecenti } from '#articles/query/recent.ts';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import type { Database } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { switchPromotion } from '#document-editor/row/promotion.ts';
import { amount } from '../../../test/amount.ts';
import { orderWith } from '../../../test/order.ts';
import type { DocumentHeader } from '../header.ts';
import type { ColourDraft, PlainDraft } from './draft.ts';
import { idO_openInsRiga } from './prepare.ts';

const today = dayOf(Date.now());
const price = (prezzo: number, row: NewRow<'listini_art'>): NewRow<'listini_art'> =>
  ({ id_az_mrv: 1, id_articolo: 'coat', prezzo: amount(prezzo), cod_um: 'PZ', dt_inizio: 1, dt_fine: null, ...row });

let db: Database;
/** A coat costs 60 in red and 120 in silk, and a cable 10. */
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1, code: '01', settings: {} };
  const article = { id_az_mrv: 1, visibile_sn: 'S', um_v: 'PZ', um2_v: '', tp_qta: '', cod_tp_taglia: '' };
  await insert(db, 'articoli', [{ ...article, id_articolo: 'coat', sn_colore: 'S' }, { ...article, id_articolo: 'cable' }]);
  await writeReferenceFiles({ idaz: 1, iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22' }]) });
  await insert(db, 'colori', ['red', 'silk'].map((id_colore) => ({ id_colore, id_az_mrv: 1, cod_colore: id_colore, des_colore: id_colore })));
  await insert(db, 'art_colori', ['red', 'silk'].map((id_colore) => ({ id_articolo: 'coat', id_az_mrv: 1, id_colore, cod_esercizio: '', sn_sempre_ord: 'S' })));
  await insert(db, 'sog_listini', [{ id_az_mrv: 1, id_soggetto: '7', id_listino: '1', progressivo: 1 }]);
  await insert(db, 'listini_art', [
    price(60, { id_listino: '1', id_colore: 'red' }), price(120, { id_listino: '1', id_colore: 'silk' }), price(10, { id_listino: '1', id_articolo: 'cable' }),
  ]);
});

/** A new row of an order, with a colour that was scanned. */
async function rowOf(header: Partial<DocumentHeader>, id: string, { promotion = false, colour }: { promotion?: boolean; colour?: string } = {}) {
  const order = orderWith({ dt_ord: today, ...header }, { list: '1', listDiscounts: true });
  const [listed] = await idArt_estrazioneArticoli(db, { document: order.value, ids: sql`${id}`, promotion });
  return { order, draft: await idO_openInsRiga(db, order.value, { ...listed!, ...colour && { reading: { cod_alt: '1', id_colore: colour } } }) };
}

/** What the coat costs in red and in silk: typed, and scanned. A colour that can't be ordered is blocked. */
async function coat(header: Partial<DocumentHeader>, promotion = false): Promise<unknown[]> {
  const { qtaColTag } = (await rowOf(header, 'coat', { promotion })).draft as ColourDraft;
  const scanned = await Promise.all(['red', 'silk'].map(async (colour) => (await rowOf(header, 'coat', { promotion, colour })).draft as PlainDraft));
  return [...qtaColTag.map(({ prezzo, bloccato }) => (bloccato === 'S' ? 'blocked' : prezzo)), ...scanned.map(({ unitario, bloccato }) => (bloccato === 'S' ? 'blocked' : unitario))];
}

test('silk doesn\'t cost what the customer has paid for red', async () => {
  await insert(db, 'documenti', [{ id_app: 2, id_doc_erp: '9', id_ditta: 1, id_sogg: '7', dt_ord: today }]);
  await insert(db, 'documenti_r', [{ id_testa_app: 2, id_articolo: 'coat', id_colore: 'red', tipo_r: 'A', cod_um: 'PZ', unitario: amount(55) }]);
  expect(await coat({ AHUPV: 'S' })).toEqual([55, 120, 55, 120]);
});

test('a colour costs what the list of recent articles shows, also if the user has it go further back than usual', async () => {
  company.value = { ...company.value, settings: { DAPPD: '30' } };
  await insert(db, 'documenti', [{ id_app: 2, id_doc_erp: '9', id_ditta: 1, id_sogg: '7', cod_doc: 'OC', dt_ord: daysAfter(today, -100) }]);
  await insert(db, 'documenti_r', [{ id_testa_app: 2, id_articolo: 'coat', id_colore: 'red', tipo_r: 'A', cod_um: 'PZ', qta: amount(1), unitario: amount(55) }]);
  const document = orderWith({ dt_ord: today, AHUPV: 'S' }, { list: '1', listDiscounts: true }).value;
  const [listed] = await idA_elaboraArticoliRecenti(db, { document, days: 365 });
  const { qtaColTag } = await idO_openInsRiga(db, document, listed!) as ColourDraft;
  expect([listed!.prezzo, ...qtaColTag.map(({ prezzo }) => prezzo)]).toEqual([55, 55, 120]);
});

test('silk doesn\'t have the promotional price of red', async () => {
  await insert(db, 'listini_art', [price(40, { id_listino: '2', id_colore: 'red' })]);
  expect(await coat({ LPROM: '2' }, true)).toEqual([40, 120, 40, 120]);
  await insert(db, 'listini_art', [price(100, { id_listino: '2', id_colore: 'silk' })]);
  expect(await coat({ LPROM: '2' }, true)).toEqual([40, 100, 40, 100]);
});

test('what is delivered after the last price list can be ordered, and is not free', async () => {
  await db.run(sql`UPDATE listini_art SET dt_fine = ${daysAfter(today, 3)}`);
  const late: Partial<DocumentHeader> = { tp_d_listino: 'C', DTCON: 'S', DTCLC: 10 };
  expect([...await coat(late), ((await rowOf(late, 'cable')).draft as PlainDraft).unitario]).toEqual([60, 120, 60, 120, 10]);
});

test.each([['coat', 'PZ', 60], ['coat', null, 60], ['cable', 'PZ', 10], ['cable', null, 10]])('a box doesn\'t cost what a piece does once its promotion is switched off: %s, with a list per %s', async (id, cod_um, cost) => {
  await db.run(sql`UPDATE listini_art SET cod_um = ${cod_um}`);
  await insert(db, 'listini_art', [price(500, { id_articolo: id, id_listino: '2', cod_um: 'CF' })]);
  const { order, draft } = await rowOf({ LPROM: '2' }, id, id === 'coat' ? { colour: 'red' } : {});
  const row = signal(draft as PlainDraft);
  await switchPromotion(db, { order, draft: row });
  expect(row.value).toMatchObject({ unitario: 500, cod_um: 'CF' });
  await switchPromotion(db, { order, draft: row });
  expect(row.value).toMatchObject({ unitario: cost, cod_um: 'PZ' });
});
