import { expect, test } from 'vitest';
import { big, rounded } from '#base/amount.ts';
import type { DocumentType, PaymentTerms, Season, VatCode } from '../configuration.ts';
import { entryUnit } from './entry-unit.ts';
import { paymentDiscounts } from './payment.ts';
import { seasonName, usableSeasons } from './seasons.ts';
import { idO_getCodDocAbilitati } from './types.ts';
import { byId, idO_adattaIdIvaPerTipo, rowVat } from './vat.ts';

const code = (idi: string, cdi: string, tpi: string, pal: string): VatCode => ({ idi, cdi, tpi, pal: rounded(big(pal)), dbi: '', dei: '' });
const codes = byId([code('x9', 'X9', '1', '22'), code('7', '22I', '1', '22'), code('3', '22', '0', '22'), code('4', '4', '0', '4'), code('5', 'ES', '2', '4'), code('6', '4I', '1', '4')]);

test.each([
  ['3', 'S', '7'], ['7', 'N', '3'], ['3', 'N', '3'], ['3', null, '3'], ['4', 'S', '6'], ['5', 'S', '5'], ['x9', 'N', '3'], ['99', 'S', '99'],
])('for prices with VAT "%2$s" the code %1$s becomes %3$s', (id, flag, twin) => {
  expect(idO_adattaIdIvaPerTipo(codes, id, flag)).toBe(twin);
});

test.each<[header: object, id: string | null]>([
  [{}, '4'],
  [{ id_iva: '-1' }, '4'],
  [{ id_iva: '3' }, '3'],
  [{ id_iva: '3', TREIVA: 'S' }, '4'],
  [{ TRECIVA: '@SOG' }, '5'],
  [{ TRECIVA: '22' }, '3'],
  [{ TRECIVA: 'gone' }, null],
])('with %j a row has the VAT %s', (header, id) => {
  const row = { header: { id_iva: null, TREIVA: '', TRECIVA: '', ...header }, article: '4', customer: '5', vatIncluded: 'N' };
  expect(rowVat(codes, row)).toBe(id);
});

test('a customer without a VAT of its own pays that of the article, because without any nothing could be ordered', () => {
  expect(rowVat(codes, { header: { id_iva: '-1', TREIVA: '', TRECIVA: '@SOGFAT' }, article: '4', customer: null, vatIncluded: 'N' })).toBe('4');
});

const type = (cod: string, changes: Partial<DocumentType> = {}): DocumentType =>
  ({ cod, des: cod, tp_vis: 'U', intesta_cli: 'S', intesta_for: 'N', tp_num: 'E', cod_num: '', gumis: '1', treconf: '', tp_art_conf: '', ...changes });
const types = [
  type('B9', { des: 'Offer' }), type('B10', { des: 'Order' }), type('HID', { tp_vis: 'N' }), type('FOR', { intesta_cli: 'N', intesta_for: 'S' }),
  type('KIND', { cfg_doc_sog: ['CLI', 'AGE'] }),
];

test.each([
  ['a customer', { tipo: 'S', tp_sog: 'C', cod_tp_sog: 'CLI' }, {}, 'B10 B9 KIND'],
  ['a customer of another kind', { tipo: 'S', tp_sog: 'C', cod_tp_sog: 'X' }, { order: 'D' }, 'B9 B10'],
  ['a supplier', { tipo: 'S', tp_sog: 'F', cod_tp_sog: 'X' }, {}, 'FOR'],
  ['anybody else', { tipo: 'S', tp_sog: 'V', cod_tp_sog: 'CLI' }, {}, ''],
  ['a prospect', { tipo: 'P', tp_sog: null, cod_tp_sog: null }, {}, 'B10 B9 FOR'],
  ['a prospect, of some types', { tipo: 'P', tp_sog: null, cod_tp_sog: null }, { allowed: ['B9', 'HID'] }, 'B9'],
] as const)('%s can have documents of certain types', (_, subject, choice, codes) => {
  expect(idO_getCodDocAbilitati(types, subject, choice).map(({ cod }) => cod).join(' ')).toBe(codes);
});

const day = (month: number, date: number) => new Date(2026, month - 1, date).getTime();
const season = (idi: string, changes: Partial<Season> = {}): Season =>
  ({ ide: idi, idi, cdi: 'Year', tpi: 'E', sn: 'S', dini: day(1, 1), dfine: day(12, 31), dic: day(3, 1), dfc: day(8, 31), ...changes });

test.each<[Partial<Season>, VICOS: string, delivery: number | null, usable: boolean]>([
  [{}, 'S', day(3, 1), true],
  [{}, 'S', day(9, 1), false],
  [{}, 'N', day(9, 1), true],
  [{ dfc: undefined }, 'S', day(9, 1), true],
  [{}, 'S', null, true],
  [{ sn: 'N' }, 'N', null, false],
  [{ tpi: 'S' }, 'N', null, false],
  [{ dfine: day(6, 9) }, 'N', null, false],
  [{ dfine: day(6, 10) }, 'N', null, true],
  [{ dfine: day(6, 9), dini_str: '2026-01-01', dfine_str: '2026-06-10' }, 'N', null, true],
  [{ dic_str: '01/09/2026', dfc_str: '30/09/2026' }, 'S', day(9, 30), true],
  [{ dic_str: '01/09/2026' }, 'S', day(9, 1), false],
])('on 10 June a season with %j (VICOS %s) can be used: %4$s', (changes, VICOS, delivery, usable) => {
  expect(usableSeasons([season('A', changes)], { tp_num: 'E', delivery, VICOS }, day(6, 10) + 1000)).toHaveLength(Number(usable));
});

test('the newest season comes first, and each shows when its goods are delivered', () => {
  const seasons = [season('old', { dic: undefined, dfc: undefined }), season('new', { dini: day(2, 1) }), season('half', { dini: 0, dic_str: '2026-09-01' })];
  expect(usableSeasons(seasons, { tp_num: 'E', VICOS: 'N' }, day(6, 10)).map(seasonName)).toEqual([
    'new - Year - Cons. 01/03/26 - 31/08/26', 'old - Year', 'half - Year - Cons. 01/09/26 - ???',
  ]);
});

test.each([['5;;2', [5, 0, 2]], ['x;1,5', [0, 0, 0]], [null, [0, 0, 0]]])('payment terms with "%s" give discounts', (psm, discounts) => {
  const terms = [{ cdp: 'OTHER', psm: '9' }, { cdp: 'RB', psm }] as PaymentTerms[];
  expect(Object.values(paymentDiscounts(terms, 'RB'))).toEqual(discounts);
});

test.each([['1', 'X', 2, 1], ['2', 'X', 2, 2], ['12C', 'X', 2, 1], ['2', 'C', 2, 1], ['2', 'X', 0, 1]])(
  'with the units "%s" an article of the kind "%s" and the coefficient %d is typed in unit %d', (GUMIS, tp_qta, coeff, unit) => {
    expect(entryUnit({ GUMIS }, { tp_qta, coeff: coeff ? rounded(big(coeff)) : null })).toBe(unit);
  });
