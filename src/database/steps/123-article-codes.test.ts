import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('document rows get the code of their article; customers of type D are deleted', async () => {
  const db = await memoryDatabase(122);
  await db.run(sql`INSERT INTO articoli (id_articolo, id_az_mrv, cod_art) VALUES (9, 5, 'B9'), (9, 6, 'other'), (8, 5, 'B8')`);
  await db.run(sql`INSERT INTO documenti_r (id_rigo_app, id_testa_app, id_articolo) VALUES (1, 3, 9), (2, 3, 7)`);
  await db.run(sql`INSERT INTO anasog (rag_soc_1, tipo, tp_sog) VALUES ('Alfa', 'S', ' D '), ('Beta', 'S', 'C'), ('Gamma', 'P', 'D'), ('Delta', 'S', NULL)`);
  await upgrade(db, 123);
  expect(await db.select(sql`SELECT id_rigo_app, cod_art FROM documenti_r`)).toEqual([{ id_rigo_app: 1, cod_art: 'B9' }, { id_rigo_app: 2, cod_art: null }]);
  expect(await db.select(sql`SELECT id_articolo, cod_art FROM vsg_doc_r WHERE id_rigo_app = 2`)).toEqual([{ id_articolo: null, cod_art: null }]);
  expect(await db.select(sql`SELECT rag_soc_1 FROM anasog ORDER BY id`)).toEqual([{ rag_soc_1: 'Beta' }, { rag_soc_1: 'Gamma' }, { rag_soc_1: 'Delta' }]);
});
