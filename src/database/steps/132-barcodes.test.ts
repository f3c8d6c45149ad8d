import { expect, test } from 'vitest';
import { forzaSyncCodAlt } from '../flags.ts';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('companies with articles download all alternative codes; a row has its sizes', async () => {
  const db = await memoryDatabase(131);
  await db.run(sql`INSERT INTO cfg_prop (codice, valore, id_az_mrv, ambiente) VALUES ('LSYNC', '17|_ARTI', 3, 'P'), ('LSYNC', '18|_ARTI', 7, 'P')`);
  await db.run(sql`INSERT INTO documenti_r (id_rigo_app, id_testa_app) VALUES (1, 3), (2, 3)`);
  await db.run(sql`INSERT INTO documenti_r_tg (id_rigo_app, id_taglia, qta) VALUES (1, 'M', 2), (1, 'L', 4)`);
  await upgrade(db, 132);
  expect(forzaSyncCodAlt.value).toEqual(['3', '7']);
  expect(await db.select(sql`SELECT id_rigo_app AS id, id_taglia, qta_taglia FROM vsg_doc_r_tg ORDER BY id, qta_taglia`)).toEqual([
    { id: 1, id_taglia: 'M', qta_taglia: 2 }, { id: 1, id_taglia: 'L', qta_taglia: 4 }, { id: 2, id_taglia: null, qta_taglia: null }]);
});
