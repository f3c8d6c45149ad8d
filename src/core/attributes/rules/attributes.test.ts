import { expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import type { AttributeValue, TableValue } from '../attribute.ts';
import { toggled, without, type Entries } from './entries.ts';
import { attributeNumber } from './number.ts';
import { found, idsOf } from './tree.ts';
import { valueText } from './value-text.ts';

test.each([
  ['N', '0.000', '12', '12.000'], ['N', '0.000', '12.5', '12.500'], ['N', '0.000', '12.3456', '12.346'], ['N', '0.000', '1.9999', '2.000'],
  ['N', '0.00', '1.005', '1.01'], ['N', '0', '7.6', '8'], ['N', undefined, '1', '1.000'],
  ['M', undefined, '3.14159', '3.14'], ['M', undefined, '2.5', '2.5'], ['M', undefined, '-1.005', '-1.01'],
  ['I', undefined, '7.5', '8'], ['I', undefined, '-7.5', '-7'], ['I', undefined, '7.0', '7'], ['I', undefined, '7.', '7'], ['I', undefined, '', ''],
])('a number of kind %s with the pattern %s: %s is stored as %s', (kind, pattern, typed, kept) => {
  expect(attributeNumber(typed, kind, pattern)).toBe(kept);
});

test.each([
  ['N', { codice: '12.000', descrizione: '12 kg' }, '12 kg'], ['N', { codice: '0' }, '0'], ['M', { codice: 12.5 }, '12,5'], ['D', { codice: new Date(2026, 2, 1).getTime() }, '01-03-2026'],
  ['H', { codice: new Date(2026, 2, 1, 8, 5).getTime() }, '08:05'], ['B', { codice: 'S' }, text('mob.G_Yes')], ['A', { codice: 'AL', descrizione: '' }, 'AL'], ['C', {}, ''],
])('a value of kind %s that is %o reads "%s"', (kind, value, shown) => {
  expect(valueText(kind, value)).toBe(shown);
});

const row = (id: number): TableValue => ({ id_cfg_tab: id, codice: `C${id}`, descrizione: `Value ${id}` });
const stored = (id: number, link: number): AttributeValue => ({ ...row(id), id_ris_attr: link });
const told = ({ values, removed }: Entries) => [values.map(({ id_cfg_tab, id_ris_attr }) => [id_cfg_tab, id_ris_attr]), removed.map(({ link }) => link)];

test('a stored value that is chosen again keeps its link; a new one that is removed again leaves nothing behind', () => {
  let entries: Entries = { values: [stored(1, 11), stored(2, 12)], removed: [] };
  const tap = (id: number, chosen: boolean) => { entries = toggled(entries, row(id), chosen, true, 'id_ris_attr'); };
  entries = without(entries, entries.values[0]!, 'id_ris_attr');
  tap(3, true);
  tap(3, false);
  expect(told(entries)).toEqual([[[2, 12]], [11]]);
  tap(1, true);
  tap(1, false);
  tap(1, true);
  expect(told(entries)).toEqual([[[2, 12], [1, 11]], []]);
});

test('when an attribute has a single value, its link passes to the next value, and is removed only when none follows', () => {
  const entries: Entries = { values: [stored(1, 11)], removed: [] };
  expect(told(toggled(entries, row(2), true, false, 'id_ris_attr'))).toEqual([[[2, 11]], []]);
  expect(told(toggled(entries, row(1), false, false, 'id_ris_attr'))).toEqual([[], [11]]);
});

test('a search in the values of the definition keeps the parents of what it finds', () => {
  const values: TableValue[] = [
    { id_cfg_tab: 1, codice: null, descrizione: 'Metals', has_figli: true },
    { id_cfg_tab: 2, codice: 'AL', descrizione: 'Aluminium', id_padre: 1 },
    { id_cfg_tab: 3, codice: null, descrizione: 'Woods', has_figli: true },
    { id_cfg_tab: 4, codice: 'QU', descrizione: 'Oak', id_padre: 3 },
    { id_cfg_tab: 5, codice: 'OTH', descrizione: 'Other' },
  ];
  const search = (text: string, ...chosen: number[]) => {
    const { records, closed } = found(values, text, idsOf(chosen));
    return [records.map(({ id_cfg_tab }) => id_cfg_tab), [...closed]];
  };
  expect(search('')).toEqual([[1, 2, 3, 4, 5], ['1', '3']]);
  expect(search('', 4)).toEqual([[1, 2, 3, 4, 5], ['1']]);
  expect(search('oa')).toEqual([[3, 4], ['1']]);
  expect(search('qu')).toEqual(search('oa'));
  expect(search(' Oa ')).toEqual(search('oa'));
  expect(search('metal')).toEqual([[], ['1', '3']]);
});
