import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('questionnaires keep the way they are signed; documents are signed by hand', async () => {
  const db = await memoryDatabase(219);
  await db.run(sql`INSERT INTO questionari (id_questionario, id_ditta, layout_piede, sn_firma_obbl, tipo_firma, msg_quest_1)
    VALUES (2, 5, '<p>', 'S', 'C', 'Well done')`);
  await db.run(sql`INSERT INTO quest_compila (id_questionario, id_soggetto, tipo_firma) VALUES (2, 7, 'L')`);
  await db.run(sql`INSERT INTO documenti (id_app) VALUES (1)`);
  await upgrade(db, 220);
  expect(await db.select(sql`SELECT layout_piede, firma, msg_quest_1 FROM questionari`))
    .toEqual([{ layout_piede: '<p>', firma: 'C', msg_quest_1: 'Well done' }]);
  expect(await db.select(sql`SELECT id_soggetto, firma FROM quest_compila`)).toEqual([{ id_soggetto: 7, firma: 'L' }]);
  expect(await db.select(sql`SELECT tp_firma FROM vsg_documenti`)).toEqual([{ tp_firma: 'L' }]);
});
