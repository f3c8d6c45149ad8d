import { expect, test } from 'vitest';
import { syncInfoComArray, syncListiniArtArray } from '../flags.ts';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('companies download prices and commercial information again if they had them', async () => {
  const db = await memoryDatabase(104);
  await db.run(sql`INSERT INTO cfg_prop (codice, valore, id_az_mrv, ambiente) VALUES
    ('LSYNC', '17|_RUBR', 5, 'P'), ('LSYNC', '18|_ARTI', 5, 'P'), ('LSYNC', '19|_RUBR', 7, 'P'), ('LSYNC', '20|_DOCU', 8, 'P')`);
  await upgrade(db, 105);
  expect([syncInfoComArray.value, syncListiniArtArray.value]).toEqual([[5, 7], [5]]);
});
