import { beforeEach, expect, test } from 'vitest';
import type { PricedArticle } from '#articles/priced-article.ts';
import { company } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { amount } from '../../test/amount.ts';
import { idCat_caricaInfoArticolo } from './article-information.ts';
import type { Catalogue } from './catalogue.ts';

const jacket = { id_articolo: '1', sn_colore: 'S', cod_tp_taglia: '' } as PricedArticle;

let db: Sql;
/** A jacket in red and blue for this season, green for the last one, and white for all. */
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1, code: '01', settings: {} };
  await insert(db, 'articoli', [{ id_articolo: '1', id_az_mrv: 1 }]);
  await insert(db, 'colori', ['Red', 'Blue', 'Green', 'White'].map((name, i) => ({ id_colore: String(i + 1), id_az_mrv: 1, cod_colore: name[0]!, des_colore: name })));
  await insert(db, 'art_colori', [['1', '2025'], ['1', '2026'], ['2', '2026'], ['3', '2025'], ['4', '']].map(([id_colore, cod_esercizio]) =>
    ({ id_articolo: '1', id_az_mrv: 1, id_colore: id_colore!, cod_esercizio: cod_esercizio!, sn_sempre_ord: 'S' })));
});

test.each([
  ['', 'N', 'Blue Green Red White'],
  ['2025', 'N', 'Green Red White'], // red is still sold, but was in the season, too
  ['2025', 'S', 'Blue Green Red White'],
])('in a catalogue of the season "%s" (ALTCO %s) there are %s', async (season, ALTCO, expected) => {
  company.value = { ...company.value, settings: { ALTCO } };
  expect((await idCat_caricaInfoArticolo(db, { ...jacket, catalogue: { season } as Catalogue })).colori.map(({ des_colore }) => des_colore).join(' ')).toBe(expected);
});

test('an article has its packagings once for each size', async () => {
  await insert(db, 'confezioni', [['A', 6, '1'], ['B', 12, '1'], ['C', 6, '1'], ['D', 6, '2']].map(([cod_conf, size, id_articolo]) =>
    ({ cod_ditta: '01', id_art_conf: '1', id_articolo: String(id_articolo), cod_conf: String(cod_conf), des_conf: '', coefficiente: amount(Number(size)) })));
  expect((await idCat_caricaInfoArticolo(db, jacket)).confezioni.map(({ cod_conf }) => cod_conf)).toEqual(['A', 'B']);
});
