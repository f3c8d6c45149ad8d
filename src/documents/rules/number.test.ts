import { expect, test } from 'vitest';
import { documentNumber } from './number.ts';

test.each([
  ['', { season: 24, number: 15 }, '15'],
  ['E/N/S', { season: 24, number: 15, suffix: 'B' }, '24/15/B'],
  ['E/N/S', { season: '2024/25', number: 15, suffix: '' }, '2024/25/15'],
  ['N/E', { season: null, number: 15 }, '15'],
])('the format "%s" of %o gives %s', (format, parts, text) => expect(documentNumber(parts, format)).toBe(text));
