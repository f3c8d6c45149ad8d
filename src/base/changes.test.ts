import { expect, test } from 'vitest';
import { changesSince, type Stored } from './changes.ts';

const before = { title: 'Lift', note: 'Keys', start: 8, end: 9, people: ['Anna', 'Bruno'] };

test.each<[what: string, edited: Stored, now: Stored, expected: Stored]>([
  ['what others have changed stays', { note: '' }, { title: 'Lift 4' }, { title: 'Lift 4', note: '' }],
  ['what both have changed is as the user wants it', { title: 'Lift A' }, { title: 'Lift 4' }, { title: 'Lift A' }],
  ['times that others have changed are not mixed with the user\'s', { end: 10 }, { start: 14, end: 15 }, { end: 10 }],
  ['everybody takes part whom somebody has added, and nobody whom somebody has removed', { people: ['Bruno', 'Carla'] }, { people: ['Anna', 'Dario'] }, { people: ['Dario', 'Carla'] }],
])('%s', (_, edited, now, expected) => {
  const changes = changesSince(before, [['start', 'end']]);
  expect(changes({ ...before, ...edited }, { ...before, ...now })).toEqual({ ...before, ...expected });
});

test('what the user takes back after an answer was lost is not taken for a change of others', () => {
  const changes = changesSince(before);
  const sent = changes({ ...before, title: 'Lift 4', people: ['Anna', 'Bruno', 'Carla'] }, before);
  expect(changes(before, sent)).toEqual(before);
});
