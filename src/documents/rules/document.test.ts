import { expect, test } from 'vitest';
import { amount } from '../../../test/amount.ts';
import { kindOf, totalOf, vatIdOf } from './document.ts';

test.each([
  [{ tot_imp: amount(100.5), tot_iva: amount(22.11) }, 122.61],
  [{ tot_imp: amount(1.1), tot_iva: amount(2.2) }, 3.3],
  [{ tot_imp: amount(10), tot_iva: null }, 10],
  [{}, 0],
])('the total of a document with %j is %d', (document, total) => {
  expect(totalOf(document)).toBe(total);
});

test.each([
  [{ id_iva: ' 22 ' }, '22'],
  [{ id_iva: 22 }, '22'],
  [{ id_iva: 0 }, null],
  [{ id_iva: ' ' }, null],
  [{}, null],
])('a row with %j has the VAT code %j', (row, id) => {
  expect(vatIdOf(row)).toBe(id);
});

test('a row without a kind is an article', () => {
  expect([{}, { tipo_r: null }, { tipo_r: '' }, { tipo_r: 'N' }].map(kindOf)).toEqual(['A', 'A', 'A', 'N']);
});
