import { expect, test } from 'vitest';
import { getsPromotion } from '../promotion.ts';
import { sum, typedAmount } from './money.ts';
import { sumsOf } from './pricing.ts';
import { priceFor } from './quota-price.ts';
import { bought, euros, sale, traded } from './sample.ts';
import { withSaleTotal, withTradeInTotal } from './typed-totals.ts';

test.each([
  ['a rest for the last quota', [bought(300, { p1: 10 }), bought(300, { p1: 10 }), bought(300, { p1: 10 })], 900, [300, 300, 400]],
  ['different discounts', [bought(5000, { p1: 10 }), bought(5000)], 9000, [4700, 4770]],
  ['a quota without a price', [bought(0, { imponib_immob: 250 }), bought(300, { imponib_immob: 250 })], 600, [0, 600]],
  ['no quota with a price', [bought(0, { p1: 10 }), bought(0)], 950, [500, 500]],
])('a typed total of the sale is spread: %s', (_, quotas, total, prices) => {
  const contract = withSaleTotal(sale(quotas, [], { righePag: [] }), euros(total));
  expect(contract.righeAcq.map(({ prezzo }) => prezzo)).toEqual(prices);
  expect(sumsOf(contract, null).sale.toNumber()).toBe(total);
  expect(contract).toMatchObject({ perm_mod_sn: 'S', righePag: null });
});

test('taxable amounts change with the price; that of a quota without a price stays', () => {
  const { righeAcq } = withSaleTotal(sale([bought(0, { imponib_immob: 250 }), bought(300, { imponib_immob: 250 })]), euros(600));
  expect(righeAcq.map(({ imponib_immob }) => imponib_immob)).toEqual([250, 500]);
});

test('a typed total of the trade-in replaces what was recognised', () => {
  const { righeVen } = withTradeInTotal(sale([], [traded(4000, { prezzo_abbattuto: 3300 }), traded(2000, { prezzo_abbattuto: 1700 })]), euros(6000));
  expect(righeVen.map(({ prezzo, prezzo_abbattuto }) => [prezzo, prezzo_abbattuto])).toEqual([[3950, null], [2050, null]]);
});

test.each([
  ['1.234,56', 1234.56], ['1234.56', 1234.56], ['283,44', 283.44], ['7.129', 7.12], ['5.', 5], ['', undefined], ['abc', undefined],
])('"%s" is read as %s', (typed, amount) => expect(typedAmount(typed)).toBe(amount));

test.each([
  ['a traded-in quota', 'C', 'V', { prezzo_immob: 5000, peso_molt_qr: 0.57 }, 2850],
  ['one that was paid for less than that', 'C', 'V', { prezzo_immob: 900, peso_molt_qr: 0.5, impon_pagato: 400 }, 300],
  ['one that was paid for more', 'C', 'V', { prezzo_immob: 901, peso_molt_qr: 0.5, impon_pagato: 700 }, 450],
  ['one that cost nothing', 'C', 'V', { prezzo_immob: 900, peso_molt_qr: 0.5, impon_pagato: 0 }, 0],
  ['a quota that is sold again', 'C', 'A', { prezzo_immob: 900, prezzo_rivendita: 700, rivendita_rogitata: 1 }, 700],
  ['a mandate', 'M', 'V', { prezzo_immob: 900, peso_molt_qr: 0.5 }, 787.5],
] as const)('the price of %s', (_, tipo_vendita, kind, quota, price) => {
  const amounts = Object.fromEntries(Object.entries(quota).map(([name, amount]) => [name, euros(amount)]));
  expect(priceFor({ tipo_vendita, listino_vendita: 'L1' }, kind, amounts)).toBe(price);
});

test('there is a promotion only while the sale is large enough', () => {
  const gets = (totDelta: number, prom_commer = 'PRO') =>
    getsPromotion(sale([], [], { promo_SN: 'S', prom_commer, delta_min_promo: euros(5000), totDelta: euros(totDelta) }));
  expect([gets(5000), gets(4999.99), gets(5000, 'N')]).toEqual([true, false, false]);
});

test('the shares of the agents are exactly 100 percent', () => expect(sum([0.1, 66.6, 33.3].map(euros)).eq(100)).toBe(true));
