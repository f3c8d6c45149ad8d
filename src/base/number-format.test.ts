import { expect, test } from 'vitest';
import { idControll_number_format, Number2Words } from './number-format.ts';

test.each<[value: number | string, shown: string, rounded: string]>([
  [1234.5, '1.234,50', '1.234,50'],
  ['1234.567', '1.234,567', '1.234,57'],
  [0.005, '0,005', '0,01'],
  [1.005, '1,005', '1,01'],
  [-1234, '-1.234,00', '-1.234,00'],
  [-123456, '-123.456,00', '-123.456,00'],
  ['€ 12', '12,00', '12,00'],
  ['none', ',00', '0,00'],
])('%s is shown as %s and rounded to %s', (value, shown, rounded) => {
  expect([idControll_number_format(value), idControll_number_format(value, 2, ',', '.', true)]).toEqual([shown, rounded]);
});

test('without decimals there is no separator', () => {
  expect([idControll_number_format(1234, 0), idControll_number_format(-7.5, 0, ',', '.', true)]).toEqual(['1.234', '-7']);
});

test.each([
  ['0.00', '/00'], ['21.00', 'ventuno/00'], ['28.50', 'ventotto/50'], ['100.00', 'cento/00'], ['101.00', 'cento uno/00'], ['200.00', 'duecento /00'],
  ['2021.50', 'duemila ventuno/50'], ['123456.78', 'cento ventitremila quattrocento cinquantasei/78'], ['1001000.00', 'un milione mille /00'],
  ['2500000.00', 'duemilioni cinquecento mila /00'],
])('%s in words', (amount, words) => {
  expect(Number2Words.convert(amount)).toBe(words);
});
