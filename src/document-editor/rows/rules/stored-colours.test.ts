import { expect, test } from 'vitest';
import type { ColourEntry } from '#documents/rows/draft.ts';
import { amount } from '../../../../test/amount.ts';
import { withStored, type StoredColour } from './stored-colours.ts';

const entry = (id_colore: string, id_array: number, sizes: readonly string[] = ['S', 'M']) => ({
  id_colore, cod_colore: id_colore, id_array, id_rigo_app: null, prezzo: amount(10), nuovaRiga: true,
  taglie: Object.fromEntries(sizes.map((size) => [size, { qta: amount(0), nuovaRiga: true }])),
}) as unknown as ColourEntry;
const row = (id_rigo_app: number, id_colore: string | null, sizes: Readonly<Record<string, number>>, qta: number) =>
  ({ id_rigo_app, id_colore, cod_colore: id_colore, unitario: amount(id_rigo_app), qta: amount(qta), sizes }) as unknown as StoredColour;

const shown = (entries: readonly ColourEntry[]): string[] => entries.map(({ id_array, cod_colore, id_rigo_app, prezzo, taglie, nuovaRiga }) => [
  id_array, cod_colore, id_rigo_app ?? 'new', `@${Number(prezzo)}`, ...Object.entries(taglie).map(([size, { qta }]) => size + Number(qta)), nuovaRiga ? '' : 'stored',
].join(' ').trim());

const opened = (entries: readonly ColourEntry[], rows: readonly StoredColour[]): ColourEntry[] =>
  withStored(entries, rows, { empty: entries[0]!, bloccato: 'N' });

test('stored rows take the entries of their colours; what the article no longer has stays', () => {
  const rows = [row(7, 'red', { M: 2 }, 2), row(8, 'red', { S: 1 }, 1), row(9, 'grey', { XL: 4 }, 4)];
  expect(shown(opened([entry('red', 0), entry('blue', 1)], rows))).toEqual([
    '0 red 7 @7 S0 M2 stored', '1 blue new @10 S0 M0', '2 red 8 @8 S1 M0 stored', '3 grey 9 @9 S0 M0 XL4 stored',
  ]);
});

test('an article without sizes has its quantity, and one without colours a single entry', () => {
  expect(shown(opened([entry('red', 0, ['qta'])], [row(7, 'red', {}, 5)]))).toEqual(['0 red 7 @7 qta5 stored']);
  expect(shown(opened([entry('0', 0)], [row(7, null, { S: 5 }, 5)]))).toEqual(['0 0 7 @7 S5 M0 stored']);
});

test('a row that was scanned or sent by the server keeps its fourth discount, so that it costs the same here', () => {
  expect(opened([entry('red', 0)], [{ ...row(7, 'red', { M: 2 }, 2), p4: amount(5) }])).toMatchObject([{ others: { p4: 5 } }]);
});
