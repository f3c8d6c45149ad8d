import { expect, test } from 'vitest';
import { memoryDatabase } from '#database/memory.ts';
import { company } from '../company/company.ts';
import { idExt_getArticoliPerClsFiltro, type ClassFilter } from './filter.ts';

const colour = (val: string | string[]): ClassFilter => ({ cod: 'COL', tipo: 'V', val });
const width = (DA?: number, A?: number): ClassFilter => ({ cod: 'WID', tipo: 'N', DA, A });

test.each<[string, ClassFilter[], string[] | undefined]>([
  ['one value', [colour('red')], ['1', '2']],
  ['one of several values', [colour(['red', 'blue'])], ['1', '2', '3']],
  ['any value', [colour([]), colour('')], ['1', '2', '3']],
  ['a text within another', [{ cod: 'NOTE', tipo: 'C', val: ['LIGHT ', 'x'] }], ['3']],
  ['two classes at once', [colour('red'), width(10)], ['2']],
  ['two classes that nothing has', [colour('blue'), width(15)], []],
  ['a range', [width(5, 15)], ['1', '3']],
  ['a range with an open start', [width(undefined, 5)], ['1']],
  ['a range that ends at 0', [width(undefined, 0)], []],
  ['a day', [{ cod: 'DAY', tipo: 'D', DA: 1000, A: 1000 }], ['1']],
  ['nothing', [], undefined],
])('objects are found by %s', async (_, filters, expected) => {
  const db = await memoryDatabase();
  company.value = { ...company.value, id: 7 };
  await db.runMany('INSERT INTO attributi (id_oggetto, cod_cls, codice, descrizione_n, descrizione_d, area, id_az_mrv) VALUES (?, ?, ?, ?, ?, ?, ?)', [
    ['1', 'COL', 'red', null, null, 'art', 7], ['2', 'COL', 'red', null, null, 'art', 7], ['3', 'COL', 'blue', null, null, 'art', 7],
    ['1', 'WID', '', 5, null, 'art', 7], ['2', 'WID', '', 20, null, 'art', 7], ['3', 'WID', '', 10, null, 'art', 7],
    ['3', 'NOTE', 'very light', null, null, 'art', 7], ['1', 'DAY', '', null, 1000, 'art', 7],
    ['8', 'COL', 'red', null, null, 'art', 8], ['9', 'COL', 'red', null, null, 'sog', 7],
  ]);
  const query = idExt_getArticoliPerClsFiltro('art', filters);
  expect(query && (await db.select<{ id_oggetto: string }>(query)).map(({ id_oggetto }) => id_oggetto).toSorted()).toEqual(expected);
});
