import { expect, test } from 'vitest';
import { dataFolder } from '#device/files.ts';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('only the notes of documents without an ERP id are kept', async () => {
  const db = await memoryDatabase(182);
  for (const name of ['12.json', '12.bak.json', '13.json', '14.json', '99.json', 'readme']) await dataFolder.write(`Ordini/Note/${name}`, '[]');
  await db.run(sql`INSERT INTO documenti (id_app, id_doc_erp) VALUES (12, ''), (13, 'E13'), (14, NULL)`);
  await db.run(sql`INSERT INTO object_sincro (area, id_object, id_ditta) VALUES ('_RUBR', '7', 5), ('_DOCU', '7', 5)`);
  await upgrade(db, 183);
  expect((await dataFolder.list('Ordini/Note')).map(({ name }) => name)).toEqual(['12.json', '14.json']);
  expect(await db.select(sql`SELECT area FROM object_sincro`)).toEqual([{ area: '_DOCU' }]);
  await dataFolder.remove('Ordini');
});
