import { expect, test } from 'vitest';
import type { InfoComm } from '../../subject.ts';
import { entriesFor } from './menu.ts';
import { classes, documentDiscounts, payment, priceLists, rowDiscounts, vat } from './terms.ts';

const discounts = { p1: 5, p2: 0, p3: 2.5 };

test.each<[(info: InfoComm) => string[], info: InfoComm, lines: string[]]>([
  [payment, {}, []],
  [payment, { cdp: 'RB', ddp: 'RiBa' }, ['RB RiBa']],
  [payment, { cdp: 'RB', cdplv: [{ cdp: 'CO', ddp: 'Cash', ded: 'Tools', del: 'Retail' }, { cdp: 'RB', ded: '' }] }, ['CO Cash / Tools / Retail', 'RB']],
  [documentDiscounts, { st1: '5', st2: '0.0', st3: '0' }, ['5% 0%']],
  [documentDiscounts, { st1: '', scttlv: [{ ded: 'Tools', psclvt: discounts }, { ded: 'Pipes', psclvt: { p1: 0 } }, {}] }, ['5% 2,5% / Tools']],
  [rowDiscounts, { sr1: '0.00', sr2: '0', sr3: '3', sctrlv: [{ psclvr: discounts }] }, ['3%', '5% 2,5%']],
  [vat, { sogivcod: '22', sogivdes: 'VAT 22%' }, []],
  [vat, { sogivid: '1', sogivcod: '22', sogivdes: 'VAT 22%' }, ['VAT 22% 22']],
  [vat, { sogivid: '1', sogivcod: '22', sogivdes: 'VAT 22%', sogivdiv: [{ codiva: '10', deiva: 'VAT 10%', dstd: 'Sector' }] }, ['22 VAT 22%', '10 VAT 10% (Sector)']],
  [priceLists, { listini: [{ codlis: 'Export', descr: 'L6', div: 'USD', progr: 1 }, { codlis: 'Base', descr: 'L1', div: '', progr: 2 }] },
    ['Export - L6 (\u00A0USD\u00A0)', 'Base - L1 (\u00A0€\u00A0)']],
])('%o of %j', (linesOf, info, lines) => {
  expect(linesOf(info)).toEqual(lines);
});

test('values of one class that follow each other are joined, whatever their type', () => {
  const value = (code: string, own: object) => ({ cod_cls: code, des_cls: `Class ${code}`, descrizione: null, descrizione_n: 0, descrizione_d: 0, ...own });
  const cls = [
    value('A', { descrizione: 'North' }), value('A', { descrizione: 'South' }), value('B', { tipo_cnd: 'N', descrizione_n: 1200.5 }),
    value('C', { tipo_cnd: 'D', descrizione_d: new Date(2026, 0, 5).getTime() }), value('A', { descrizione: 'East' }), value('D', { tipo_cnd: 'T' }),
  ] as unknown as InfoComm['cls'];
  expect(classes({ cls })).toMatchObject([
    { name: 'Class A', values: 'North - South' }, { name: 'Class B', values: '1200,5' },
    { name: 'Class C', values: '05/01/2026' }, { name: 'Class A', values: 'East' }, { name: 'Class D', values: '' },
  ]);
});

test.each([
  ['a customer', { tipo: 'S', id_qel: 0, modificato: null }, 'sync contacts consignees'],
  ['a contact person', { tipo: 'C', id_qel: 5, modificato: null }, 'contacts'],
  ['a prospect that was never sent', { tipo: 'P', id_qel: -5, modificato: 1 }, 'contacts edit send'],
  ['a prospect that was sent', { tipo: 'P', id_qel: 5, modificato: 0 }, 'sync contacts edit'],
] as const)('the menu of %s', (_, person, entries) => {
  expect(entriesFor(person, true).join(' ')).toBe(entries);
  expect(entriesFor(person, false)).not.toContain('edit');
});
