import { expect, test } from 'vitest';
import type { Person } from '../../person.ts';
import { entryOf, inCountry, trimmed } from './entry.ts';

test('a prospect without a country is in Italy, and keeps its province', () => {
  expect(entryOf({ nazione: null, provincia: 'ITMO' } as Person)).toMatchObject({ nazione: 'IT', provincia: 'ITMO' });
  expect(entryOf({ nazione: 'AT', provincia: 'ATW' } as Person)).toMatchObject({ nazione: 'AT', provincia: 'ATW' });
});

test.each([['IT', 'ITMO'], ['AT', ''], ['', '']])('after the choice of the country "%s" the province ITMO is "%s"', (country, province) => {
  expect(inCountry({ ...entryOf(), provincia: 'ITMO' }, country)).toMatchObject({ nazione: country, provincia: province });
});

test('codes that are typed in groups are stored without blanks', () => {
  const typed = { ...entryOf(), indirizzo: ' Via Roma 1 ', iban: 'IT60 X054 2811 1010 0000 0123 456', cod_fisc: 'RSS MRA 85T10 A562S' };
  expect(trimmed(typed)).toMatchObject({ indirizzo: 'Via Roma 1', iban: 'IT60X0542811101000000123456', cod_fisc: 'RSSMRA85T10A562S' });
});
