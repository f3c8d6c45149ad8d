import { expect, test } from 'vitest';
import { imageDate } from '../flags.ts';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('the times of the images are kept until they are in the database', async () => {
  const db = await memoryDatabase(113);
  imageDate(5).value = 1734890000123;
  await db.run(sql`CREATE TRIGGER full BEFORE INSERT ON cfg_prop WHEN new.valore LIKE '%_IMAG' BEGIN SELECT raise(ABORT, 'disk full'); END`);
  await expect(upgrade(db, 114)).rejects.toThrow('Ver. 114 - Step 1 - disk full');
  expect(imageDate(5).value).toBe(1734890000123);
  await db.run(sql`DROP TRIGGER full`);
  await upgrade(db, 114);
  expect(await db.select(sql`SELECT valore, id_az_mrv, ambiente FROM cfg_prop WHERE codice = 'LSYNC'`))
    .toEqual([{ valore: '1734890000123|_IMAG', id_az_mrv: 5, ambiente: 'P' }]);
  expect(imageDate(5).value).toBe(0);
});
