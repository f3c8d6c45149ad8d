import { expect, test } from 'vitest';
import type { Person } from '../../person.ts';
import { entryOf, inCountry } from './entry.ts';

test('a prospect without a country is in Italy, and keeps its province', () => {
  expect(entryOf({ nazione: null, provincia: 'ITMO' } as Person)).toMatchObject({ nazione: 'IT', provincia: 'ITMO' });
  expect(entryOf({ nazione: 'AT', provincia: 'ATW' } as Person)).toMatchObject({ nazione: 'AT', provincia: 'ATW' });
});

test.each([['IT', 'ITMO'], ['AT', ''], ['', '']])('after the choice of the country "%s" the province ITMO is "%s"', (country, province) => {
  expect(inCountry({ ...entryOf(), provincia: 'ITMO' }, country)).toMatchObject({ nazione: country, provincia: province });
});
