import { expect, test } from 'vitest';
import type { Amount } from '#base/amount.ts';
import { company } from '#core/company/company.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { idO_getDatiConfezioni, idO_getDatiConversioneUM } from './units.ts';

const amount = (value: number) => value as unknown as Amount;

test.each<[factors: [factor: number, divisor: number][], conversion: object | undefined]>([
  [[[3, 1]], { operatore: '*', coeff: 3 }],
  [[[1, 4]], { operatore: '/', coeff: 4 }],
  [[[1, 4], [2, 1], [3, 2]], { operatore: '*', coeff: 2 }],
  [[[3, 2]], undefined],
  [[], undefined],
])('factors and divisors %j convert by %j', async (factors, conversion) => {
  const db = await memoryDatabase();
  company.value = { ...company.value, code: '01' };
  await insert(db, 'art_conv_um', factors.map(([factor, divisor]) =>
    ({ id_articolo: '1', cod_ditta: '01', um_da: 'PZ', um_a: 'KG', moltiplicatore: amount(factor), divisore: amount(divisor) })));
  expect(await idO_getDatiConversioneUM(db, '1', 'PZ', 'KG')).toEqual(conversion);
});

test('the default packaging comes first, then those of the customer', async () => {
  const db = await memoryDatabase();
  company.value = { ...company.value, code: '01' };
  const pack = { cod_ditta: '01', id_art_conf: '1', id_articolo: '1', des_conf: '', tp_conf: 'Specifica', tp_um_mov: 'V' };
  const rows: Record<string, NewRow<'confezioni'>> = {
    A: {}, B: { id_soggetto: 7 }, C: { sn_default: 'S' }, D: { id_soggetto: 8 }, E: { id_soggetto: 7, sn_default: 'S' }, F: { tp_um_mov: 'A' },
    G: { id_articolo: '2' }, H: { cod_ditta: '02' }, I: { tp_conf: 'Generica', id_articolo: '' },
  };
  await insert(db, 'confezioni', Object.entries(rows).map(([cod_conf, row]) => ({ ...pack, cod_conf, ...row })));
  const codes = async (terms: Partial<Parameters<typeof idO_getDatiConfezioni>[2]>) =>
    (await idO_getDatiConfezioni(db, '1', { customer: '7', TRECONF: 'ART', tp_art_conf: 'V', ...terms })).map(({ cod_conf }) => cod_conf).join('');
  expect(await codes({})).toBe('ECBA');
  expect(await codes({ customer: null, tp_art_conf: '' })).toBe('CAF');
  expect(await codes({ TRECONF: '' })).toBe('I');
});
