import { expect, test } from 'vitest';
import { amount } from '../../test/amount.ts';
import { discountsText, idO_ricavaScontiSecondoGESCO, type Discount } from './discounts.ts';

test.each<[rule: number, list: Discount[], customer: Discount[], discounts: number[], price: number]>([
  [0, ['10', '5', '0'], ['3', '0', '0'], [3, 0, 0, 0, 0, 0], 100],
  [1, ['10', '5', '0'], ['3', '0', '0'], [10, 5, 0, 3, 0, 0], 100],
  [2, ['10', '5', '0'], ['3', '0', '0'], [3, 0, 0, 0, 0, 0], 85.5],
  [3, ['10', '5', '0'], ['3', '0', '0'], [10, 5, 0, 0, 0, 0], 100],
  [4, ['10', '5', '0'], ['3', '0', '0'], [10, 5, 0, 3, 0, 0], 100],
  [0, ['20', '0', '0'], ['0.5', '', null], [20, 0, 0, 0.5], 100], // less than 1 % replaces nothing
  [0, ['20', '0', ''], ['10', '', '5'], [10, 5, 0, 0, 0], 100],
  [0, ['20', '0', '0'], ['0', '0', '0'], [20, 0, 0, 0, 0, 0], 100],
  [2, ['-10', '', 'x'], [], [0, 0, 0], 110],
])('rule %d joins %j and %j as %j', (rule, list, customer, discounts, price) => {
  expect(idO_ricavaScontiSecondoGESCO({ list, customer, price: amount(100), price2: amount(0), rule }))
    .toEqual({ sconti: discounts, unitario: price, unitario2: 0 });
});

test('discounts are shown as the user writes them', () => {
  expect(discountsText([amount(10), null, '0.0', 'x', '7.5', amount(-3)])).toBe('10% 7,5% -3%');
});
