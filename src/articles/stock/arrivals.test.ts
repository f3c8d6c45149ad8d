import { expect, test } from 'vitest';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { amount } from '../../../test/amount.ts';
import { idSMaga_getDispPresFut } from './arrivals.ts';
import { groupArrivals } from './rules/arrivals.ts';

test('what is there now and what will arrive is counted once, by colour, size and date', async () => {
  const db = await memoryDatabase();
  const row = (valore: number, more: object) =>
    ({ id_articolo: '1', id_az_mrv: 1, id_colore: '31', cod_dep: '*', cod_cont: 'ESI', tpum: 'I', valore: amount(valore), ...more });
  const [past, from, soon, later] = [1_000_000, 2_000_000, 3_000_000, 4_000_000];
  await insert(db, 'magazzino', [
    row(5, { id_taglia: 'S' }), row(1, { id_taglia: 'S', dt_inizio: past }), row(3, { id_taglia: 'S', cod_cont: 'FUT', dt_inizio: later }),
    row(2, { id_taglia: 'M', dt_inizio: soon }),
    row(4, { id_colore: '32' }), // a colour without sizes
    row(90, { id_taglia: 'S', cod_dep: '01' }), row(90, { id_taglia: 'S', tpum: 'V' }), row(90, { id_colore: null }), row(90, { id_az_mrv: 2 }), // not counted
  ]);
  const now = (valore: number) => ({ dt_inizio: null, valore, nr_rientro: 0 });
  expect(await idSMaga_getDispPresFut(db, '1', 1, from + 999)).toEqual({
    bySize: {
      31: { S: [now(6), { dt_inizio: later, valore: 3, nr_rientro: 2 }], M: [now(0), { dt_inizio: soon, valore: 2, nr_rientro: 1 }] },
      32: { qta: [now(4)] },
    },
    byDate: { 31: [{ dt_inizio: null, S: 6 }, { dt_inizio: soon, M: 2 }, { dt_inizio: later, S: 3 }], 32: [{ dt_inizio: null, qta: 4 }] },
  });
  const { byDate } = await idSMaga_getDispPresFut(db, '1', 1, null, soon);
  expect(byDate['31']).toEqual([{ dt_inizio: null, S: 5 }, { dt_inizio: past, S: 1 }, { dt_inizio: soon, M: 2 }]);
});

test.each([
  [[-2, 10], [0, 8]], [[-2, 1, 10], [0, 0, 9]], [[-2], [0]], [[-12, 10], [0, 0]],
  [[10, -4], [6, 0]], [[5, 10, -3], [5, 7, 0]], [[5, -7, 10], [0, 0, 8]], [[0.3, -0.1], [0.2, 0]],
])('where more was sold than there is, of %j pieces %j can be ordered, and the user sees all of them', (quantities, free) => {
  const { bySize, byDate } = groupArrivals(quantities.map((valore, day) => ({ colour: '31', size: 'S', dt_inizio: day || null, valore: amount(valore) })));
  expect(bySize['31']!['S']!.map(({ valore }) => valore)).toEqual(free);
  expect(byDate['31']!.map(({ S }) => S)).toEqual(quantities);
});
