import { expect, test } from 'vitest';
import { amount } from '../../../test/amount.ts';
import type { VatCode } from '../configuration.ts';
import { rowAmount, totalsOf, type TotalledRow } from './amounts.ts';
import { byId } from './vat.ts';

const code = (idi: string, tpi: string, pal: string): VatCode => ({ idi, cdi: idi, tpi, pal: amount(pal), dbi: '', dei: '' });
const codes = byId([code('22', '0', '22'), code('22b', '0', '22'), code('122', '1', '22'), code('110', '1', '10'), code('E', '2', '0')]);

type Values = Partial<Record<keyof TotalledRow, number | string>>;
const row = (values: Values): TotalledRow => ({
  unitario: null, p1: null, p2: null, p3: null, p4: null, p5: null, p6: null, qta: amount(1), qt2: null,
  tp_prezzo: null, cod_um2: null, id_iva: '22', tp_movimento: 'N',
  ...Object.fromEntries(Object.entries(values).map(([name, value]) => [name, typeof value === 'number' ? amount(value) : value])),
});

test.each<[Values, number]>([
  [{ unitario: 10, qta: 3 }, 30],
  [{ unitario: 0.335, qta: 3 }, 1.01], // 1.005: a binary sum would be a cent lower
  [{ unitario: 8.15, p1: 10, qta: 1 }, 7.34],
  [{ unitario: 100, p1: 10, p2: 5, p6: 50, qta: 2 }, 85.5],
  [{ unitario: 8.15, p1: 10, qta: -1 }, -7.34],
  [{ unitario: 12, qta: 3, qt2: 7, tp_prezzo: 'S', cod_um2: 'KG' }, 84],
  [{ unitario: 1.02, qta: 1, qt2: 0.083333333333, tp_prezzo: 'S', cod_um2: 'CF' }, 0.09], // a twelfth of 1.02 is half a cent more than 0.08
  [{ unitario: 12, qta: 3, qt2: 7, tp_prezzo: 'S' }, 36],
  [{ unitario: 12, qta: 3, qt2: 7, tp_prezzo: 'P', cod_um2: 'KG' }, 36],
])('a row with %j costs %d', (values, cost) => {
  expect(rowAmount(row(values))).toBe(cost);
});

const none = { p_sco1: '', p_sco2: null, p_sco3: null, pag_sco1: amount(0), pag_sco2: amount(0), pag_sco3: amount(0) };

test.each<[what: string, rows: Values[], taxable: number, vat: number]>([
  ['no rows', [], 0, 0],
  ['VAT on top', [{ unitario: 100 }], 100, 22],
  ['VAT included', [{ unitario: 122, id_iva: ' 122 ' }], 100, 22],
  ['two rates with VAT included, whose total stays that of the prices', [{ unitario: 10.03, id_iva: '122' }, { unitario: 7.05, id_iva: '110' }], 14.63, 2.45],
  ['two codes of one rate, whose VAT is rounded once', [{ unitario: 0.02 }, { unitario: 0.02, id_iva: '22b' }], 0.04, 0.01],
  ['goods without VAT', [{ unitario: 50, id_iva: 'E' }], 50, 0],
  ['a gift for which the customer pays the VAT', [{ unitario: 100, tp_movimento: 'O' }], 0, 22],
  ['a gift', [{ unitario: 100, tp_movimento: 'B' }, { unitario: 1, id_iva: 'E', tp_movimento: 'O' }], 0, 0],
  ['goods that were bought and returned', [{ unitario: 0.1 }, { unitario: 0.2 }, { unitario: 0.3, qta: -1 }], 0, 0],
  ['a row without a VAT code, and one whose code is gone', [{ unitario: 100, id_iva: '' }, { unitario: 50, id_iva: '99' }], 0, 0],
])('totals: %s', (_, rows, tot_imp, tot_iva) => {
  expect(totalsOf(rows.map(row), none, codes)).toEqual({ tot_imp, tot_iva });
});

test('the discounts of the document come before those of the payment', () => {
  const header = { ...none, p_sco1: '10', pag_sco1: amount(2) };
  expect(totalsOf([row({ unitario: 10, qta: 3 })], header, codes)).toEqual({ tot_imp: 26.46, tot_iva: 5.82 });
});
