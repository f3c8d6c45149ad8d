import { expect, test } from 'vitest';
import { arranged, Desk_getLayout, dropped, type Place } from './places.ts';

/** Tiles in two columns, in reading order. '.' is an empty cell. */
const places = (tiles: string): Place[] => tiles.split('').flatMap((codice, cell) =>
  (codice === '.' ? [] : [{ codice, riga: Math.floor(cell / 2), colonna: cell % 2 }]));

test.each([
  ['on an empty cell', 'RC.S', 'S', 2, false, 'RCS'],
  ['on a row below the last', 'RC', 'R', 2, false, '.CR'],
  ['before a tile: the others move up to the next empty cell', 'RCSD', 'D', 1, false, 'RDCS'],
  ['after a tile in the last column', 'RCS.D', 'D', 1, true, 'RCDS'],
  ['behind the last tile of its own row', 'RC', 'R', 1, true, '.CR'],
  ['on its own cell', 'RCSD', 'C', 1, true, 'RCSD'],
])('a tile dropped %s', (_, before, tile, cell, after, expected) => {
  expect(dropped(places(before), tile, { cell, after }, 2)).toEqual(places(expected));
});

test.each([
  ['where they were put, and the place of a removed module stays empty', 'RC.S', 'RS', 'R..S'],
  ['in the first free cell if their module comes back', 'R..S', 'RCS', 'RC.S'],
  ['on new rows if every cell is taken', 'RCSD', 'RCSDG', 'RCSDG'],
])('tiles stand %s', (_, stored, allowed, expected) => {
  expect(arranged(places(stored), allowed.split(''), 2)).toEqual(places(expected));
});

test('of two tiles stored on one cell, the second moves to the first free one', () => {
  expect(arranged([...places('R.S'), ...places('D')], ['R', 'S', 'D'], 2)).toEqual(places('RDS'));
});

test('the number of columns depends on the short side of the screen', () => {
  expect([[480, 900], [481, 900], [1366, 1024], [1025, 1366]].map(([width, height]) => Desk_getLayout(width!, height!))).toEqual([2, 3, 3, 4]);
});
