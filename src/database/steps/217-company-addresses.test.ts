import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('questionnaires keep their answers, and can be filled in without a subject', async () => {
  const db = await memoryDatabase(216);
  await db.run(sql`INSERT INTO quest_compila (id_quest_compila, id_questionario, id_soggetto, note, id_comp_mrv, tipo_firma)
    VALUES (4, 2, 7, 'Ciao', 90, 'C')`);
  await db.run(sql`INSERT INTO desktop_ord (ditta, codice) VALUES (5, '_RUBR')`);
  await upgrade(db, 217);
  await db.run(sql`INSERT INTO quest_compila (id_questionario, id_soggetto) VALUES (2, NULL)`);
  expect(await db.select(sql`SELECT id_quest_compila, id_soggetto, note, id_comp_mrv, tipo_firma FROM quest_compila`)).toEqual([
    { id_quest_compila: 4, id_soggetto: 7, note: 'Ciao', id_comp_mrv: 90, tipo_firma: 'C' },
    { id_quest_compila: 5, id_soggetto: null, note: null, id_comp_mrv: null, tipo_firma: null },
  ]);
  expect(await db.select(sql`SELECT * FROM desktop_ord`)).toEqual([]);
});
