import { expect, test } from 'vitest';
import type { DocumentiRRow } from '#database/rows.ts';
import { amount } from '../../../test/amount.ts';
import { cellsOf, type CellSettings } from './row-cells.ts';

const vat = { 1: { idi: '1', cdi: '22', tpi: '0', pal: amount(22), dbi: 'IVA 22%', dei: '' } };
const shown = (values: Readonly<Record<string, number | string | null>>, header: Partial<CellSettings['header']> = {}, pack = true): string => {
  const row = { cod_um: 'PZ', qta: 3, unitario: 10, p1: 10, p3: 5, id_iva: ' 1 ', tp_movimento: 'N', ...values };
  const exact = Object.fromEntries(Object.entries(row).map(([name, value]) => [name, typeof value === 'number' ? amount(value) : value]));
  const cells = cellsOf(exact as unknown as DocumentiRRow, pack ? { operatore: '*', coefficiente: amount(12), cod_um: 'PZ' } : undefined, {
    header: { GUMIS: '', VIPRZ: 'S', cod_div: 'EU', ...header }, vat, decimals: { price: 2, quantity: 0, quantity2: 1 },
  });
  return Object.values(cells).map((cell: unknown) => (Array.isArray(cell) ? cell.join(' ') : cell)).join(' | ');
};

test.each<[what: string, cells: string, expected: string]>([
  ['an article', shown({}), '3 PZ | 10,00 €/PZ | 10% 5% | 25,65 € | IVA 22%'],
  ['a price per second unit', shown({ cod_um2: 'KG', qt2: 2, tp_prezzo: 'S' }, { GUMIS: '12' }), '3 PZ | 2,0 KG | 10,00 €/KG | 10% 5% | 17,10 € | IVA 22%'],
  ['only second units, which the article does not have', shown({}, { GUMIS: '2', VIPRZ: 'N' }), '3 PZ | IVA 22%'],
  ['packagings', shown({ qta_base: 3 }, { GUMIS: 'C', VIPRZ: 'N' }), '3 x12PZ | IVA 22%'],
  ['a packaging that no longer exists', shown({ qta_base: 3 }, { GUMIS: 'C', VIPRZ: 'N' }, false), '3  | IVA 22%'],
  ['a gift', shown({ tp_movimento: 'O' }), '3 PZ | Omaggio | Imp. | 25,65 € | IVA 22%'],
  ['a gift with its VAT, in dollars', shown({ tp_movimento: 'B' }, { cod_div: 'USD' }), '3 PZ | Omaggio | Imp.+IVA | 25,65 USD | IVA 22%'],
  ['goods of the ERP', shown({ tipo_r: 'M' }), '3 PZ'],
  ['an amount of the ERP', shown({ tipo_r: 'F' }), '10,00 €/PZ'],
  ['a description', shown({ tipo_r: 'D' }), ''],
])('the cells of %s', (_, cells, expected) => expect(cells).toBe(expected));
