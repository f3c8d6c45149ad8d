import { expect, test } from 'vitest';
import { isCopyOf } from './limits.ts';

test.each([
  ['Offerta città.pdf', 'Offerta citta\u0300 (1).pdf', true], // from an app that writes accents apart
  ['Offerta città.pdf', 'Offerta città_firmato.PDF', true],
  ['Offerta città.pdf', 'Offerta.pdf', false],
])('whether %s can have %s as its copy: %s', (name, copy, expected) => {
  expect(isCopyOf(name, copy)).toBe(expected);
});
