import { expect, test } from 'vitest';
import { newDelivery } from './new-delivery.ts';

const open = [5, 15, 25].map((data) => ({ data }));

test.each<[what: string, terms: Parameters<typeof newDelivery>[0], date: number | null]>([
  ['on the wanted day', { wanted: 12, today: 10 }, 12],
  ['today if the wanted day is past', { wanted: 8, today: 10 }, 10],
  ['on no special day if none is wanted', { wanted: null, today: 10 }, null],
  ['on the wanted date if it is open', { wanted: 25, today: 10, open }, 25],
  ['on the next open date after the wanted one', { wanted: 16, today: 10, open }, 25],
  ['on the next open date from today on, if the wanted one is past', { wanted: 5, today: 10, open }, 15],
  ['on the next open date if none is wanted', { wanted: undefined, today: 10, open }, 15],
  ['never, if no date is open any more', { wanted: 26, today: 10, open }, null],
])('a new row is delivered %s', (_, terms, date) => {
  expect(newDelivery(terms)).toBe(date);
});
