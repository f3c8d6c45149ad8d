import { expect, test } from 'vitest';
import type { PlanFilterEntry, PlanningEventItem } from '../records.ts';
import { mayCreate } from './creation.ts';
import { dayRows, monthRows, nextStart, whenOn } from './days.ts';
import { layoutGrid } from './hours.ts';

/** An event between two moments, given by the day of March 2025 and the time: `event(1, '3 15:00', '5 11:00')`. */
function event(idEve: number, from: string, to: string, more: Partial<PlanningEventItem> = {}): PlanningEventItem {
  const at = (moment: string): number => {
    const [day, hours, minutes] = moment.split(/[ :]/).map(Number);
    return new Date(2025, 2, day, hours, minutes).getTime();
  };
  return { idEve, dtIni: at(from), dtFin: at(to), tpOra: 'D', ...more };
}
const day = (number: number): number => new Date(2025, 2, number).getTime();
const hours = { oraIni: 8, minIni: 0, oraFi: 17, minFi: 0 };

test('a day lists all-day events first and those without times last, and the shorter of two that begin together first', () => {
  const events = [
    event(1, '3 8:00', '3 9:00', { tpOra: 'N' }), event(2, '3 9:00', '3 11:00'), event(3, '3 9:00', '3 10:00'), event(4, '3 0:00', '3 23:59', { tpOra: 'I' }),
    event(6, '3 9:00', '3 10:00'), event(5, '2 22:00', '3 5:00'),
  ];
  expect(dayRows(events, day(3)).map(({ event }) => event.idEve)).toEqual([5, 4, 3, 6, 2, 1]);
});

test('a month lists every day, and an event of several days on each of them with its real times', () => {
  const events = [event(1, '3 15:00', '5 11:00'), event(2, '4 8:00', '4 9:00'), event(3, '31 9:00', '33 10:00'), event(4, '-1 9:00', '1 10:00'), event(5, '6 22:00', '7 0:00')];
  const rows = monthRows(events, day(1), { ...hours, minIni: 30 });
  expect(rows.filter(({ event }) => !event)).toHaveLength(31);
  const shown = rows.flatMap(({ event, day }) => (event ? [[new Date(day).getDate(), event.idEve, whenOn(event, day)]] : []));
  expect(shown).toEqual([
    [1, 4, '09:00 [27/02/2025] - 10:00'],
    [3, 1, '15:00 - 11:00 [05/03/2025]'],
    [4, 2, '08:00 - 09:00'],
    [4, 1, '15:00 [03/03/2025] - 11:00 [05/03/2025]'],
    [5, 1, '15:00 [03/03/2025] - 11:00'],
    [6, 5, '22:00 - 00:00 [07/03/2025]'],
    [31, 3, '09:00 - 10:00 [02/04/2025]'],
  ]);
});

test.each([
  [event(1, '3 9:00', '3 10:00'), '3 10:00'], [event(2, '3 22:00', '4 5:00'), '4 5:00'], [event(3, '2 8:00', '5 17:00'), '3 17:00'],
])('in the list of a day the next event after %o begins at %s', (one, start) => {
  expect(nextStart(one, day(3))).toBe(event(0, start, start).dtIni);
});

const grid = (...events: PlanningEventItem[]) => layoutGrid(events, day(3), hours);
const places = (...events: PlanningEventItem[]) =>
  grid(...events).blocks.map(({ event, from, length, column, span, columns }) => [event.idEve, from, length, column, span, columns]);

test.each<[what: string, hours: object, first: number, last: number]>([
  ['whole half hours', { oraIni: 8, minIni: 15, oraFi: 17, minFi: 40 }, 480, 1050],
  ['half past', { oraIni: 7, minIni: 45, oraFi: 16, minFi: 10 }, 450, 960],
  ['no working hours', {}, 480, 1050],
  ['working hours that are not set', { oraIni: 0, minIni: 0, oraFi: 0, minFi: 0 }, 480, 1050],
])('the hours of a day: %s', (_, hours, first, last) => {
  const { cells } = layoutGrid([], day(3), hours);
  expect([cells[0], cells.at(-1)]).toEqual([first, last]);
});

test('events at the same time stand side by side, and take the room that is free', () => {
  expect(places(
    event(1, '3 9:00', '3 11:00'), event(2, '3 10:00', '3 12:00'), event(3, '3 10:30', '3 11:30'), event(4, '3 11:30', '3 12:30'), event(5, '3 13:00', '3 14:00'),
  )).toEqual([
    [1, 2, 4, 0, 1, 3], [2, 4, 4, 1, 1, 3], [3, 5, 2, 2, 1, 3], [4, 7, 2, 0, 1, 3], [5, 10, 2, 0, 1, 1],
  ]);
  expect(places(event(1, '3 9:00', '3 10:00'), event(2, '3 9:00', '3 11:00'), event(3, '3 10:00', '3 10:30')))
    .toEqual([[2, 2, 4, 0, 1, 2], [1, 2, 2, 1, 1, 2], [3, 4, 1, 1, 1, 2]]);
});

test('an event that begins early or ends late is cut at the working hours, but one that is outside widens them', () => {
  expect(places(event(1, '3 7:00', '3 9:00'), event(2, '3 16:00', '3 20:00'))).toEqual([[1, 0, 2, 0, 1, 1], [2, 16, 2, 0, 1, 1]]);
  const { cells, blocks } = grid(event(1, '3 7:00', '3 7:20'), event(2, '3 18:00', '3 19:00'), event(3, '2 8:00', '3 9:00'));
  expect([cells[0], cells.at(-1)]).toEqual([420, 1110]);
  expect(blocks.map(({ event, from, length }) => [event.idEve, from, length])).toEqual([[3, 0, 4], [1, 0, 20 / 30], [2, 22, 2]]);
  expect(grid(event(1, '2 22:00', '3 0:00'))).toMatchObject({ cells: { 0: 480 }, blocks: [] });
  const withoutTimes = grid(event(1, '3 0:00', '3 23:59', { tpOra: 'I' }), event(2, '3 0:00', '3 0:00', { tpOra: 'N' }));
  expect(withoutTimes).toMatchObject({ blocks: [], allDay: [{ idEve: 1 }], untimed: [{ idEve: 2 }] });
});

test.each<[Partial<PlanFilterEntry> | null, first: number, last: number, boolean]>([
  [null, 3, 3, true],
  [{ what_can_see: 2 }, 3, 3, true],
  [{ what_can_see: 0 }, 3, 3, false],
  [{ what_can_see: 1 }, 3, 3, false],
  [{ dt_ini_val: day(10), dt_fi_val: day(20) }, 3, 3, false],
  [{ dt_ini_val: day(10), dt_fi_val: day(20) }, 1, 31, true],
  [{ dt_ini_val: day(10), dt_fi_val: day(20) }, 32, 61, false],
])('in the calendar %o events can be created from %i to %i: %s', (calendar, first, last, expected) =>
  expect(mayCreate(calendar, day(first), day(last))).toBe(expected));
