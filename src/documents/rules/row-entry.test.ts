import { expect, test } from 'vitest';
import { amount } from '../../../test/amount.ts';
import type { OfferedPackaging } from '#articles/packagings.ts';
import type { PlainDraft } from '../rows/draft.ts';
import { draftAmount, repriced, withChosenPrice, withPrice, type RowPrice } from './row-prices.ts';
import { accepted, entryOf, inPackagings, needsReturnCheck, withQuantity } from './row-quantities.ts';

const pack = (cod_conf: string, operatore: string, coefficiente: number, um: 1 | 2 = 1) =>
  ({ cod_conf, des_conf: '', operatore, coefficiente: amount(coefficiente), um }) as OfferedPackaging;

type Values = Partial<Record<keyof PlainDraft, unknown>>;
const draft = (values: Values = {}): PlainDraft => ({
  id_rigo_app: null, cod_um: 'PZ', cod_um2: 'KG', operatore_um: '*', coeff_um: 12, qta: 5, qt2: 60, tp_qta: '', tp_prezzo: 'P', unitario: 10, unitario2: null,
  p1: 0, p2: 0, p3: 0, p4: 0, p5: 0, p6: 0, cod_conf: 'C6', qta_conf: 2, confezioni: [pack('C6', '*', 6), pack('D4', '/', 4), pack('K6', '*', 6, 2)], ...values,
} as unknown as PlainDraft);

test.each<[units: string, row: Values, first: boolean, second: boolean | undefined, packed: boolean]>([
  ['1', {}, true, undefined, false],
  ['12C', {}, true, true, true],
  ['2', {}, false, true, false],
  ['2', { tp_qta: 'C' }, true, undefined, false],
  ['2', { coeff_um: null }, true, undefined, false],
  ['C', { tp_prezzo: 'S' }, false, false, true],
  ['C', { tp_prezzo: 'S', confezioni: [] }, true, false, false], // otherwise nothing could be typed
])('with the units "%s" and %j the user types the quantities %s and %s', (GUMIS, row, first, second, packed) => {
  expect(entryOf({ GUMIS }, draft(row))).toEqual({ first, second, packed });
});

test.each<[typed: number, unit: 1 | 2, units: string, row: Values, qta: number, qt2: number, packaging: string]>([
  [2, 1, '12', {}, 2, 24, ''],
  [36, 2, '12', {}, 3, 36, ''],
  [10, 1, '12', { operatore_um: '/', coeff_um: 16 }, 10, 0.625, ''],
  [7, 1, '1', { coeff_um: null, qt2: 0 }, 7, 0, ''],
  [7, 2, '12', { tp_qta: 'Z' }, 5, 7, 'C6'],
  [24, 2, '2', { tp_qta: 'L' }, 2, 24, 'C6'],
])('%d typed in unit %d with "%s" and %j', (typed, unit, GUMIS, row, qta, qt2, cod_conf) => {
  expect(withQuantity(draft(row), { GUMIS }, unit, amount(typed))).toMatchObject({ qta, qt2, cod_conf });
});

test.each<[count: number, code: string, row: Values, qta: number, qt2: number]>([
  [3, 'C6', {}, 18, 216],
  [10, 'D4', {}, 2.5, 30],
  [4, 'K6', {}, 2, 24], // the packaging contains kilos, whatever else is typed
  [4, 'K6', { coeff_um: null, qt2: 0 }, 24, 0],
  [3, '', {}, 5, 60],
])('%d packagings "%s" of a row with %j', (count, cod_conf, row, qta, qt2) => {
  expect(inPackagings(draft(row), cod_conf, amount(count))).toMatchObject({ qta, qt2, cod_conf, qta_conf: cod_conf ? count : 0 });
});

test('what is taken back is allowed, checked or ignored', () => {
  expect([accepted({ GERES: 'N' }, amount(-3)), accepted({ GERES: 'S' }, amount(-3)), accepted({ GERES: 'N' }, amount(3))]).toEqual([0, -3, 3]);
  const check = (GERES: string, row: Values, unit: 1 | 2 = 1) => needsReturnCheck({ GERES }, draft(row), unit);
  expect([check('S', { qta: -1 }), check('S', { id_rigo_app: 4 }), check('S', { qt2: -1 }, 2)]).toEqual([true, true, true]);
  expect([check('S', {}), check('', { qta: -1 }), check('S', { qta: -1, id_colore: '7' }), check('S', { qt2: -1, tp_qta: 'L' }, 2)]).toEqual([false, false, false, false]);
});

test('a row per second unit costs what its price and quantity there say', () => {
  const row = withPrice(draft({ tp_prezzo: 'S', qta: 2, qt2: 24, p1: 10, p2: 5 }), amount(1.5));
  expect([row.unitario, row.unitario2, draftAmount(row)]).toEqual([18, 1.5, 30.78]);
  expect(draftAmount(withPrice(draft({ qta: 3, p1: 10, p2: 5 }), amount(10)))).toBe(25.65);
});

test('another date or a promotion brings another price', () => {
  const price = (values: Values) => ({ unitario: 24, unitario2: null, tp_prezzo: 'P', promo_attiva: false, p1: 7, p4: 3, ...values }) as unknown as RowPrice;
  expect(repriced(draft({ tp_prezzo: 'S', promo_attiva: true }), price({}))).toMatchObject({ unitario: 24, unitario2: 2, tp_prezzo: 'P', p1: 7, p4: 3, promo_attiva: false });
  expect(repriced(draft(), price({ unitario2: 3, tp_prezzo: 'S' }))).toMatchObject({ unitario: 36, unitario2: 3, tp_prezzo: 'S' });
  expect(repriced(draft({ coeff_um: null }), price({ unitario2: 3, tp_prezzo: 'S' }))).toMatchObject({ unitario: 24, tp_prezzo: 'P' });
  const promotion = { prezzo: amount(8), cod_um: 'CF', valore_2: null, cod_um_2: null, promo_attiva: true, sco1: amount(5), sco4: amount(0) } as Parameters<typeof withChosenPrice>[1];
  expect(withChosenPrice(draft({ p4: 3 }), promotion)).toMatchObject({ unitario: 8, cod_um: 'CF', cod_um2: 'KG', p1: 5, p4: 0, promo_attiva: true });
});
