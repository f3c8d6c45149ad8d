import { expect, test } from 'vitest';
import type { Person } from '../../person.ts';
import { editsOf, entryOf, inCountry, trimmed } from './entry.ts';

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

test.each<[kind: string, provincia: string, other: string]>([['P', 'ITMO', 'ATW'], ['S', 'MO', 'W']])(
  'blanks that the office has written are no change of the user, and the province of a "%s" is stored as it was', (tipo, provincia, other) => {
    const stored = { tipo, nazione: null, provincia, indirizzo: 'Via Roma 1 ', iban: 'IT60 X054 2811 1010 0000 0123 456', cod_fisc: 'rssmra85t10a562s' } as Person;
    const entry = trimmed(entryOf(stored));
    expect([entry.provincia, editsOf(stored, { ...entry, tel: '02 1' })]).toEqual(['ITMO', { tel: '02 1' }]);
    expect(editsOf(stored, { ...inCountry(entry, 'AT'), provincia: 'ATW' })).toEqual({ indirizzo: 'Via Roma 1', localita: '', cap: '', nazione: 'AT', provincia: other });
  });
