import { expect, test } from 'vitest';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { idO_getNextNumeroDoc, raiseCounter, returnNumber, takeNumber } from './counters.ts';
import { deviceNumber } from './server/tokens.ts';

const counter = { company: 12, code: 'ORD', season: 7 };

test('no number is given twice', async () => {
  const db = await memoryDatabase();
  deviceNumber.value = '345';
  const shown = await idO_getNextNumeroDoc(db, counter);
  expect([shown, await takeNumber(db, counter, shown), await takeNumber(db, counter, shown)]).toEqual([1, 1, 2]); // two forms showed the same number
  await raiseCounter(db, counter, 41);
  await raiseCounter(db, counter, 12);
  expect([await takeNumber(db, counter, 3), await takeNumber(db, counter, 50), await takeNumber(db, { ...counter, season: 8 })]).toEqual([42, 50, 1]);
  await returnNumber(db, counter, 42);
  expect(await idO_getNextNumeroDoc(db, counter)).toBe(51);
  await returnNumber(db, counter, 50);
  expect(await takeNumber(db, counter)).toBe(50);
  expect(await db.select(sql`SELECT codice, valore, id_az_mrv FROM cfg_prop WHERE codice LIKE '12/%/7'`)).toEqual([{ codice: '12/345/ORD/7', valore: '50', id_az_mrv: null }]);
});
