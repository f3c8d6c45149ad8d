import { expect, test } from 'vitest';
import { company } from '#core/company/company.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { amount } from '../../test/amount.ts';
import { idO_getDatiConversioneUM } from './conversions.ts';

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
