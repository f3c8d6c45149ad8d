import { expect, test } from 'vitest';
import { forzaSyncRubr } from '../flags.ts';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('people keep their values; the companies with an address book download it in full', async () => {
  const db = await memoryDatabase(133);
  const gone = ['id', 'soggIco', 'reports', 'manager_name', 'my_ico_manager', 'rag_soc_ric'];
  const columns = await db.select<{ name: string }>(sql`SELECT name FROM pragma_table_info('anasog')`);
  await db.run({ text: `INSERT INTO anasog VALUES (${columns.map((_, i) => 1000 + i).join()})`, params: [] }); // a different value in each column
  await db.run(sql`INSERT INTO anasog (rag_soc_1, rag_soc_2, tipo) VALUES ('Rossi', 'Mario', 'C')`);
  await db.run(sql`INSERT INTO cfg_prop (codice, valore, id_az_mrv, ambiente) VALUES ('LSYNC', '17|_RUBR', 5, 'P')`);
  const [before] = await db.select<Record<string, unknown>>(sql`SELECT * FROM anasog`);
  await upgrade(db, 134);
  const [after] = await db.select(sql`SELECT * FROM anasog ORDER BY id`);
  const kept = Object.fromEntries(Object.entries(before!).filter(([name]) => !gone.includes(name)));
  expect(after).toEqual({ ...kept, id: 1, cod_fisc: null, iban: null, whenlog_mrv: null, whenlog: null });
  expect(await db.select(sql`SELECT id, rag_soc_ric FROM vsg_anasog WHERE tipo = 'C'`)).toEqual([{ id: 2, rag_soc_ric: 'MARIO Rossi' }]);
  expect(forzaSyncRubr.value).toEqual(['5']);
});
