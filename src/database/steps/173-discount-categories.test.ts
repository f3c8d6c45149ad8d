import { expect, test } from 'vitest';
import { blockPerTabScm, importaAgenti } from '../flags.ts';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('companies with an address book get their agents; those with a discount matrix download it again', async () => {
  const db = await memoryDatabase(168);
  await db.run(sql`INSERT INTO cfg_prop (codice, valore, id_az_mrv, ambiente) VALUES
    ('LSYNC', '17|_RUBR', 5, 'P'), ('LSYNC', '17|_ARTI', 6, 'P'), ('LSYNC', '17|_RUBR', 7, 'P'), ('CASCM', 'S', 6, 'P'), ('CASCM', 'N', 7, 'P')`);
  await db.run(sql`INSERT INTO tab_scm (cod_ditta, cat_art, scm_1) VALUES ('AL', 'A', 10)`);
  await upgrade(db, 173);
  expect(importaAgenti.value).toEqual(['5', '7']);
  expect(blockPerTabScm.value).toEqual(['6']);
  expect(await db.select(sql`SELECT id_cat_art_t FROM tab_scm`)).toEqual([]);
});
