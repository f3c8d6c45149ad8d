import { beforeEach, expect, test } from 'vitest';
import type { PricedArticle } from '#articles/priced-article.ts';
import { company } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { amount } from '../../test/amount.ts';
import { headerWith } from '../../test/order.ts';
import { idCat_caricaInfoArticolo } from './article-information.ts';
import type { Catalogue } from './catalogue.ts';

const jacket = { id_articolo: '1', sn_colore: 'S', cod_tp_taglia: '' } as PricedArticle;

let db: Sql;
/** A jacket in red and blue for this season, green for the last one, and white for all. Customer 7 has the price lists B and A, in this order. */
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1, code: '01', settings: {} };
  await insert(db, 'articoli', [{ id_articolo: '1', id_az_mrv: 1, um_v: 'PZ', ctsc: 'JACKETS' }]);
  await insert(db, 'colori', ['Red', 'Blue', 'Green', 'White'].map((name, i) => ({ id_colore: String(i + 1), id_az_mrv: 1, cod_colore: name[0]!, des_colore: name })));
  await insert(db, 'art_colori', [['1', '2025'], ['1', '2026'], ['2', '2026'], ['3', '2025'], ['4', '']].map(([id_colore, cod_esercizio]) =>
    ({ id_articolo: '1', id_az_mrv: 1, id_colore: id_colore!, cod_esercizio: cod_esercizio!, sn_sempre_ord: 'S' })));
  await insert(db, 'sog_listini', [['B', 1], ['A', 2]].map(([list, place]) => ({ id_az_mrv: 1, id_soggetto: '7', id_listino: String(list), progressivo: Number(place) })));
  const price = (id_colore: string | null, prezzo: number, row: NewRow<'listini_art'>) =>
    ({ id_az_mrv: 1, id_articolo: '1', id_colore, prezzo: amount(prezzo), sco1: amount(5), dt_inizio: 1, dt_fine: null, ...row });
  await insert(db, 'listini_art', [
    price('1', 50, { id_listino: 'A' }), price('1', 60, { id_listino: 'B' }), price('1', 70, { id_listino: 'B', dt_inizio: 150 }),
    price('2', 80, { id_listino: 'A' }), price('2', 75, { id_soggetto: '7' }), price(null, 99, { id_listino: 'B' }),
  ]);
});

test.each([
  ['', 'N', 'Blue Green Red White'],
  ['2025', 'N', 'Green Red White'], // red is still sold, but was in the season, too
  ['2025', 'S', 'Blue Green Red White'],
])('in a catalogue of the season "%s" (ALTCO %s) there are %s', async (season, ALTCO, expected) => {
  company.value = { ...company.value, settings: { ALTCO } };
  expect((await idCat_caricaInfoArticolo(db, { ...jacket, catalogue: { season } as Catalogue })).colori.map(({ des_colore }) => des_colore).join(' ')).toBe(expected);
});

test.each<[string, Partial<DocumentHeader>, string]>([
  ['in the first of its lists that has one, or its own', {}, 'Blue 75-5 Red 60-5 White 99-5'],
  ['on the day of the delivery', { tp_d_listino: 'C', dt_cons: Date.now() }, 'Blue 75-5 Red 70-5 White 99-5'],
  ['less the discounts of the customer, unless it has a price of its own', { r_sco1: '12' }, 'Blue 75-5 Red 60-12 White 99-12'],
])('a colour costs what the customer pays for this colour %s', async (_, header, expected) => {
  const { colori } = await idCat_caricaInfoArticolo(db, jacket, headerWith({ dt_ord: 100, ...header }, { list: 'B', listDiscounts: true }));
  expect(colori.map(({ des_colore, prezzo, sco1 }) => `${des_colore} ${Number(prezzo)}-${Number(sco1)}`).join(' ')).toBe(expected);
});

test.each<[what: string, row: NewRow<'listini_art'>, expected: string]>([
  ['was agreed with the customer', { id_soggetto: '7' }, 'Blue 75 Red 40 White 40'], ['is in the list of the document', { id_listino: 'D' }, 'Blue 75 Red 40 White 40'],
  ['is that of a division', { id_soggetto: '7', id_divisione: 3 }, 'Blue 75 Red 60 White 99'],
])('a price for all colours that %s', async (_, row, expected) => {
  await insert(db, 'listini_art', [{ id_az_mrv: 1, id_articolo: '1', id_colore: null, prezzo: amount(40), dt_inizio: 1, dt_fine: null, ...row }]);
  const { colori } = await idCat_caricaInfoArticolo(db, jacket, headerWith({ dt_ord: 100, listDoc: 'D' }, { list: 'B', listDiscounts: true }));
  expect(colori.map(({ des_colore, prezzo }) => `${des_colore} ${Number(prezzo)}`).join(' ')).toBe(expected);
});

test('an article has its packagings once for each size', async () => {
  await insert(db, 'confezioni', [['A', 6, '1'], ['B', 12, '1'], ['C', 6, '1'], ['D', 6, '2']].map(([cod_conf, size, id_articolo]) =>
    ({ cod_ditta: '01', id_art_conf: '1', id_articolo: String(id_articolo), cod_conf: String(cod_conf), des_conf: '', coefficiente: amount(Number(size)) })));
  expect((await idCat_caricaInfoArticolo(db, jacket)).confezioni.map(({ cod_conf }) => cod_conf)).toEqual(['A', 'B']);
});
