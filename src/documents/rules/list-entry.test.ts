import { expect, test } from 'vitest';
import type { PricedArticle } from '#articles/priced-article.ts';
import { listEntry } from './list-entry.ts';

const article = (values: object): PricedArticle => ({
  prezzo: 0, nr_righe: 1, qta: 12, qt2: 6, um_v: 'PZ', um2_v: 'KG', coeff: 2, tp_qta: 'X', cod_tp_taglia: '', sn_colore: 'N', ...values,
} as unknown as PricedArticle);
const box = { nr_conf: 2, cod_conf: 'BOX', coeff_conf: 6, um_conf: 'PZ', qta_base: 2 };

test.each<[string, object, units: string, shown: string]>([
  ['in a document with the first unit', {}, '12', '12 PZ'],
  ['in one with the second unit alone', {}, '2', '6 KG'],
  ['that is always counted in the first unit', { tp_qta: 'C' }, '2', '12 PZ'],
  ['without a conversion', { coeff: null }, '2', '12 PZ'],
  ['that only has a price per box', { cod_um: 'CF', coeff: null }, '2', '12 CF'],
  ['that is not in the document', { nr_righe: null, qta: null }, '1', '0 PZ'],
  ['that is packed', box, '12C', '2 x6 PZ'],
  ['that can be packed', { ...box, cod_conf: null }, '12C', '12 PZ (pack)'],
  ['that can be packed, but is always counted in the first unit', { ...box, cod_conf: null, um_conf: 'KG', tp_qta: 'C' }, '2C', '12 PZ (pack)'],
  ['that is packed in several rows', { ...box, nr_righe: 2 }, '12C', '12 PZ fixed'],
  ['without a price', { prezzo: null }, '1', '12 PZ fixed'],
  ['with sizes', { cod_tp_taglia: 'T' }, '1', '12 PZ fixed'],
  ['with colours', { sn_colore: 'S' }, '1', '12 PZ fixed'],
  ['with colours, which are only counted in the first unit', { sn_colore: 'S', qt2: null }, '2', '12 PZ fixed'],
])('an article %s', (_, values, GUMIS, expected) => {
  const { quantity, unit, pack, fixed } = listEntry(article(values), { GUMIS });
  const counted = pack && pack !== unit ? pack : `${unit}${pack ? ' (pack)' : ''}`;
  expect(`${Number(quantity)} ${counted}${fixed ? ' fixed' : ''}`).toBe(expected);
});
