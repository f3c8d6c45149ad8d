import { expect, test } from 'vitest';
import { amount } from '../../../test/amount.ts';
import type { AvailabilityEntry, ColourEntry } from '../rows/draft.ts';
import { coloursInArrivals, inArrivals } from './arrivals.ts';

/** What is there now, and what arrives on the following days. */
const available = (quantities: readonly number[]): AvailabilityEntry[] =>
  quantities.map((quantity, day) => ({ valore: amount(quantity), dt_inizio: day || null, nr_rientro: day }));

test.each([
  [12, [5, 10], '5 on day 99, 7 on day 1'],
  [5, [5, 10], '5 on day 99'],
  [4, [0, 10], '4 on day 1'],
  [15, [5, 4, 6], '5 on day 99, 4 on day 1, 6 on day 2'],
  [-2, [0], '-2 on day 99'],
  [0, [0], '0 on day 99'],
])('of %d pieces with %j available there are delivered %s', (qta, quantities, expected) => {
  const parts = inArrivals({ qta: amount(qta), dt_consegna: 99 }, available(quantities));
  expect(parts.map((part) => `${Number(part.qta)} on day ${part.dt_consegna}`).join(', ')).toBe(expected);
});

test('more than there will ever be is refused', () => {
  expect(() => inArrivals({ qta: amount(16), dt_consegna: null }, available([5, 10]))).toThrow('( Max : 15)');
});

const entry = (sizes: Record<string, [quantity: number, available: number[]]>, more: Partial<ColourEntry> = {}): ColourEntry => ({
  id_rigo_app: 7, nuovaRiga: false, dt_cons: 99, qtaTot: amount(Object.values(sizes).reduce((sum, [quantity]) => sum + quantity, 0)),
  taglie: Object.fromEntries(Object.entries(sizes).map(([size, [quantity]]) => [size, { qta: amount(quantity), nuovaRiga: false }])),
  consegne: Object.fromEntries(Object.entries(sizes).map(([size, [, quantities]]) => [size, available(quantities)])), ...more,
} as ColourEntry);

const shown = ({ id_rigo_app, dt_cons, qtaTot, taglie }: ColourEntry): string =>
  `${id_rigo_app ?? 'new'} on day ${dt_cons}: ${Number(qtaTot)} = ${Object.entries(taglie).map(([size, { qta }]) => `${size} ${Number(qta)}`).join(', ')}`;

test.each<[string, ColourEntry, string[]]>([
  ['is enough', entry({ S: [5, [5]], M: [0, [0, 9]] }), ['7 on day 99: 5 = S 5, M 0']],
  ['has too little of one size', entry({ S: [12, [5, 4, 6]], M: [2, [3]] }), ['7 on day 99: 7 = S 5, M 2', 'new on day 1: 4 = S 4, M 0', 'new on day 2: 3 = S 3, M 0']],
  ['is nothing yet', entry({ S: [3, [0, 9]] }), ['7 on day 99: 0 = S 0', 'new on day 1: 3 = S 3']],
  ['does not matter', entry({ S: [99, [1]] }, { sn_sempre_ord: 'S' }), ['7 on day 99: 99 = S 99']],
])('a colour of which there %s', (_, colour, expected) => {
  expect(coloursInArrivals([colour]).map(shown)).toEqual(expected);
});

test('a colour is refused if a size will never be there', () => {
  expect(() => coloursInArrivals([entry({ S: [16, [5, 10]] })])).toThrow('Quantità non disponibile.');
});
