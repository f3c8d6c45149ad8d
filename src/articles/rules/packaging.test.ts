import { expect, test } from 'vitest';
import type { Amount } from '#base/amount.ts';
import { packagingOf, withUnit, type Offered } from './packaging.ts';

const article = { um_v: 'V1', um2_v: 'V2', um_a: 'A1', um2_a: 'A2', um_i: 'I1', um2_i: 'I2', tp_qta: 'C' };

/** "c*" is a default of the customer, "c" another one of its own, "*" a default for everybody, "." any other. Each has its place as code. */
const offered = (kinds: string): Offered[] => kinds.split(' ').filter(Boolean).map((kind, i) => ({
  cod_conf: String(i), sn_default: kind.includes('*') ? 'S' : 'N', id_soggetto: kind.includes('c') ? 7 : null,
  cod_um: null, operatore: '*', coefficiente: 6 as unknown as Amount, tp_um_mov: 'A',
}));

test.each<[own: string, general: string, count: number | null, proposed: string | null]>([
  ['', '', null, null],
  ['* * c*', '', 1, '2'],
  ['* *', '', 2, null],
  ['* c* c*', '', 2, '0'],
  ['. c c', '', 2, '1'],
  ['.', '', 1, '0'],
  ['. .', '', 2, null],
  ['. .', '.', 2, '0'],
  ['', '.', 1, '0'],
  ['', '. .', 2, null],
])('of "%s" and, for all articles, "%s" there are %j to choose from, and %j is proposed', (own, general, nr_conf, cod_conf) => {
  expect(packagingOf({ article, row: undefined, own: offered(own), general: offered(general), units: '1' })).toMatchObject({ nr_conf, cod_conf });
});

test.each<[units: string, changes: Partial<Offered>, unit: string]>([
  ['12', {}, 'A1'],
  ['2', {}, 'A2'],
  ['2', { tp_um_mov: 'I' }, 'I2'],
  ['1', { tp_um_mov: null }, 'V1'],
  ['1', { cod_um: 'KG' }, 'KG'],
])('with the units "%s" a packaging with %j is counted in %s', (units, changes, um_conf) => {
  const own = offered('.').map((pack) => ({ ...pack, ...changes }));
  expect(packagingOf({ article, row: undefined, own, general: [], units }).um_conf).toBe(um_conf);
});

test('a packaging without a unit is counted in that of sales if the article has no other', () => {
  const [pack] = offered('.');
  const plain = { ...article, um_a: null, um2_a: null };
  expect(['1', '2'].map((units) => withUnit(pack!, plain, units))).toMatchObject([{ cod_um: 'V1', um: 1 }, { cod_um: 'V2', um: 2 }]);
  expect(withUnit(pack!, { ...plain, um2_v: '' }, '2')).toMatchObject({ cod_um: 'V1', um: 1 });
});

test('the packaging of a row stays, even if it is no longer offered; an article that is not packed has none', () => {
  const row = { cod_conf: 'OLD', qta_base: 5 as unknown as Amount };
  const terms = { row, own: offered('.'), general: [], units: '1' };
  expect(packagingOf({ ...terms, article })).toEqual({ nr_conf: 1, cod_conf: 'OLD', qta_base: 5, oper_conf: null, coeff_conf: null, um_conf: 'V1' });
  expect(packagingOf({ ...terms, article: { ...article, tp_qta: '' } })).toMatchObject({ nr_conf: null, cod_conf: null, qta_base: 5 });
});
