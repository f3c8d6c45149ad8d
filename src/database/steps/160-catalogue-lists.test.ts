import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('each catalogue keeps its price list, in a table of its own', async () => {
  const db = await memoryDatabase(159);
  await db.run(sql`INSERT INTO catalogo (id, id_padre, id_az_mrv, descr, idl, idese, dt_lis) VALUES
    (4, 40, 5, 'Summer', 'L1', 'E25', 17), (9, 90, 5, 'Winter', NULL, NULL, 18)`);
  await upgrade(db, 160);
  expect(await db.select(sql`SELECT * FROM catalogo_listini`)).toEqual([
    { id_padre: 40, id_az_mrv: 5, id_listino: 'L1' }, { id_padre: 90, id_az_mrv: 5, id_listino: null },
  ]);
  expect(await db.select(sql`SELECT * FROM catalogo WHERE id = 4`))
    .toEqual([{ id: 4, id_padre: 40, id_az_mrv: 5, descr: 'Summer', path_nav: null, dt_syncro: null, idese: 'E25', dt_lis: 17 }]);
});
