import { expect, test } from 'vitest';
import type { Person } from '../person.ts';
import { changeOf, codeLine, nameLines, placeLine } from './person-text.ts';

const told = (person: Partial<Person>): string => {
  const who = person as Person;
  return [codeLine(who), ...nameLines(who), placeLine(who), changeOf(who) ?? ''].join(' | ');
};

test.each<[Partial<Person>, string]>([
  [{ tipo: 'S', tp_sog: 'C', cod_sog: '0012', rag_soc_1: 'Bianchi', rag_soc_2: '--', localita: 'Milano', provincia: 'MI' }, 'C - 0012 | Bianchi |  | Milano - MI | '],
  [{ tipo: 'S', tp_sog: 'F', cod_tp_sog: 'FE', cod_sog: '', rag_soc_1: 'Neri', rag_soc_2: 'Filiale', localita: 'Pisa' }, 'FE | Neri | Filiale | Pisa | '],
  [{ tipo: 'P', rag_soc_1: 'Verdi', localita: 'Bari', provincia: 'ITBA', id_qel: -7, modificato: 1 }, 'P | Verdi |  | Bari - BA | new'],
  [{ tipo: 'P', rag_soc_1: 'Verdi', id_qel: 900, modificato: 1 }, 'P | Verdi |  |  | changed'],
  [{ tipo: 'C', rag_soc_1: 'Rossi', rag_soc_2: 'Anna', localita: 'Roma' }, ' | Anna Rossi |  |  | '],
  [{ tipo: 'C', rag_soc_1: '', rag_soc_2: null, localita: 'Roma', provincia: 'RM' }, ' | (Nessun nome) |  | Roma - RM | '],
])('%j', (person, expected) => {
  expect(told(person)).toBe(expected);
});
