import { expect, test } from 'vitest';
import { Number2Words } from './number-words.ts';

test.each([
  ['0.00', '/00'], ['21.00', 'ventuno/00'], ['28.50', 'ventotto/50'], ['100.00', 'cento/00'], ['101.00', 'cento uno/00'], ['200.00', 'duecento /00'],
  ['2021.50', 'duemila ventuno/50'], ['123456.78', 'cento ventitremila quattrocento cinquantasei/78'], ['1001000.00', 'un milione mille /00'],
  ['2500000.00', 'duemilioni cinquecento mila /00'],
])('%s in words', (amount, words) => {
  expect(Number2Words.convert(amount)).toBe(words);
});
