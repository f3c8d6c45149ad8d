import { expect, test } from 'vitest';
import { priceDecimals } from '#base/amount.ts';
import { amount } from '../../../test/amount.ts';
import type { Candidates } from '../priced-article.ts';
import { idA_scegliPrezzoStdUpvPromo, type MatrixDiscounts, type PriceTerms } from './price.ts';

const discounts = <S extends string>(source: S, values: readonly number[]) =>
  Object.fromEntries(values.map((value, i) => [`sco${i + 1}_${source}`, amount(value)])) as Partial<Candidates>;

const missing = { upv_trovato: 'N', std_trovato: 'N', prezzo_std: null, valore_2_std: null, prezzo_upv: null, id_listino_promo: null } as Candidates;
const list = (price: number, ...off: number[]): Partial<Candidates> =>
  ({ std_trovato: 'S', id_listino_std: 'L1', prezzo_std: amount(price), cod_um_std: 'PZ', ...discounts('std', off) });
const own = (price: number, ...off: number[]): Partial<Candidates> => ({ ...list(price, ...off), id_soggetto_std: '7', id_listino_std: null });
const sale = (price: number, ...off: number[]): Partial<Candidates> =>
  ({ upv_trovato: 'S', prezzo_upv: amount(price), cod_um_upv: 'CF', ...discounts('upv', off) });
const promo = (price: number, ...off: number[]): Partial<Candidates> => ({ id_listino_promo: 'P', prezzo_promo: amount(price), ...discounts('promo', off) });
const matrix = (off: number, base: number | null = null): MatrixDiscounts => ({ sco1: amount(off), sco2: null, sco3: null, id_listino_base: base });

const choose = (found: readonly Partial<Candidates>[], terms: Partial<PriceTerms> = {}) =>
  idA_scegliPrezzoStdUpvPromo(Object.assign({}, missing, ...found) as Candidates, { policy: '', rule: 0, customer: [], unit: '1', ...terms });

test.each<[policy: string, found: Partial<Candidates>[], net: string | null, sale: 'S' | 'N', six?: number[]]>([
  ['', [list(100), sale(80)], '100.00', 'N'],
  ['V', [list(100), sale(80)], '100.00', 'N'],
  ['S', [list(100), sale(80, 10)], '72.00', 'S'],
  ['S', [list(100)], null, 'S'],
  ['SL', [list(100), sale(80)], '80.00', 'S'],
  ['SL', [list(100)], '100.00', 'N'],
  ['LS', [list(100), sale(80)], '100.00', 'N'],
  ['LS', [sale(80)], '80.00', 'S'],
  ['L-S', [], null, 'N'],
  ['C', [list(100, 20), sale(80, 10, 10)], '81.00', 'N', [10, 10, 0, 0, 0, 0]],
  ['C', [list(100, 20)], '80.00', 'N', [20, 0, 0, 0, 0, 0]],
  ['SC', [list(100, 20)], '80.00', 'N'],
  ['S', [own(90), sale(80)], '90.00', 'N'],
])('policy "%s", case %#', (policy, found, net, AHUPV, [sco1, sco2, sco3, sco4, sco5, sco6] = []) => {
  expect(choose(found, { policy })).toMatchObject({ prezzo_vis: net, AHUPV, ...sco1 !== undefined && { sco1, sco2, sco3, sco4, sco5, sco6 } });
});

test.each<[what: string, found: Partial<Candidates>, terms: Partial<PriceTerms>, nets: [rule0: string, rule1: string, rule2: string, rule3: string]]>([
  ['a price list', list(100, 10), {}, ['95.00', '85.50', '85.50', '90.00']],
  ['an own price', own(100, 10), {}, ['90.00', '85.50', '85.50', '90.00']],
  ['a last sale that contains 5 %', sale(100, 10, 0, 0, 5), { policy: 'S' }, ['85.50', '85.50', '85.50', '85.50']],
  ['a last sale with the present discounts', sale(100, 10), { policy: 'S', presentDiscounts: true }, ['95.00', '95.00', '95.00', '95.00']],
  ['a list with the present discounts', { ...list(100, 10), ...sale(80, 3) }, { policy: 'C', presentDiscounts: true }, ['95.00', '95.00', '95.00', '95.00']],
  ['a promotion', promo(100, 10), { promotion: true }, ['90.00', '90.00', '90.00', '90.00']],
  ['the matrix', list(100, 10), { matrix: [matrix(20)] }, ['80.00', '76.00', '76.00', '80.00']],
  ['the matrix and the present discounts', { ...list(100, 10), ...sale(80, 3) }, { policy: 'C', presentDiscounts: true, matrix: [matrix(20)] }, ['80.00', '76.00', '76.00', '80.00']],
  ['the matrix and a promotion', promo(100, 10), { promotion: true, matrix: [matrix(20)] }, ['80.00', '80.00', '80.00', '80.00']],
  ['the matrix and an own price', own(100, 10), { matrix: [matrix(20)] }, ['90.00', '85.50', '85.50', '90.00']],
  ['the matrix and a last sale', sale(100, 10), { policy: 'S', matrix: [matrix(20)] }, ['90.00', '90.00', '90.00', '90.00']],
  ['the matrix of another list', list(100, 10), { matrix: [matrix(20, 5)] }, ['95.00', '85.50', '85.50', '90.00']],
])('%s, with 5 %% for the customer', (_, found, terms, nets) => {
  expect([0, 1, 2, 3].map((rule) => choose([found], { rule, customer: ['5', '', null], ...terms }).prezzo_vis)).toEqual(nets);
});

test('the first discounts of the matrix that fit the price list count', () => {
  const found = [{ ...list(100), id_listino_std: '5' }];
  expect(choose(found, { matrix: [matrix(30, 4), matrix(-10, 5), matrix(20)] }).prezzo_vis).toBe('110.00');
});

test('an article without a price has the discounts of the customer, for the price that the user enters', () => {
  for (const policy of ['S', 'LS']) expect(choose([], { policy, rule: 1, customer: ['5'] })).toMatchObject({ prezzo: null, sco1: 0, sco4: 5 });
});

test('a promotion counts only if it is allowed, and then more than any other price', () => {
  const found = [own(90), sale(80), promo(95)];
  expect(choose(found, { policy: 'S' })).toMatchObject({ prezzo: 90, promo_attiva: false, id_soggetto: '7' });
  expect(choose(found, { policy: 'S', promotion: true })).toMatchObject({ prezzo: 95, promo_attiva: true, id_soggetto: null, id_listino: 'P' });
});

test.each<[what: string, found: Partial<Candidates>, shown: object]>([
  ['no cent is lost', list(0.35, 10), { prezzo_vis: '0.32', prezzo_no_sco: '0.35' }],
  ['a price that is free', list(0), { prezzo_vis: '0.00', prezzo_no_sco: null, cod_um_prz: 'PZ' }],
  ['a price per second unit', { ...list(10, 10), valore_2_std: amount(25), cod_um_2_std: 'KG' }, { prezzo_vis: '22.50', prezzo_no_sco: '25.00', cod_um_prz: 'KG' }],
  ['a price per second unit that is 0', { ...list(10), valore_2_std: amount(0), cod_um_2_std: 'KG' }, { prezzo_vis: '10.00', cod_um_prz: 'PZ' }],
])('%s', (_, found, shown) => {
  priceDecimals.value = 2;
  expect(choose([found], { unit: '2' })).toMatchObject(shown);
});
