import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('articles keep their colours and seasons', async () => {
  const db = await memoryDatabase(185);
  await db.run(sql`INSERT INTO art_colori (id, id_articolo, cod_esercizio, id_colore, id_az_mrv, var_col) VALUES
    (8, 'A1', 'E25', 'RED', 5, 'V1'), (3, 'A1', 'E25', 'BLUE', 5, NULL)`);
  await upgrade(db, 186);
  const colour = { id_articolo: 'A1', cod_esercizio: 'E25', id_az_mrv: 5, sn_sempre_ord: null };
  expect(await db.select(sql`SELECT * FROM art_colori`)).toEqual([
    { ...colour, id: 1, id_colore: 'BLUE', var_col: null }, { ...colour, id: 2, id_colore: 'RED', var_col: 'V1' },
  ]);
});
