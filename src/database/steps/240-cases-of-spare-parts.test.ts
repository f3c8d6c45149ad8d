import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('spare parts find their case through the groupings of its installation', async () => {
  const db = await memoryDatabase(239);
  await db.run(sql`INSERT INTO pra_impianti_t (id_pra_imp_t_app, id_pratica_t) VALUES (1, 100), (2, 200)`);
  await db.run(sql`INSERT INTO pra_impianti_rag (id_pra_imp_t_app, id_pra_imp_r) VALUES (1, 10), (2, 20)`);
  await db.run(sql`INSERT INTO pratiche_art (id_articolo, id_pratica_imp_r) VALUES (1, 20), (2, 30), (3, NULL), (4, 10)`);
  await upgrade(db, 240);
  expect(await db.select(sql`SELECT id_articolo, id_pratica_t FROM pratiche_art ORDER BY 1`)).toEqual([
    { id_articolo: 1, id_pratica_t: 200 }, { id_articolo: 2, id_pratica_t: null }, { id_articolo: 3, id_pratica_t: null },
    { id_articolo: 4, id_pratica_t: 100 },
  ]);
});
