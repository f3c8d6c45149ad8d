import { expect, test } from 'vitest';
import { dataFolder } from '#device/files.ts';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';
import { after } from './248-document-attachments.ts';

test("the types of attachments are moved from the companies' files into the table, each once; a file without types stays", async () => {
  const db = await memoryDatabase(247);
  await db.run(sql`INSERT INTO aziende (id_az_mrv, cod_ditta, ambiente) VALUES (7, 'B', 'P'), (5, 'A', 'P'), (6, 'C', 'P'), (8, 'D', 'P')`);
  await db.run(sql`INSERT INTO allegato_tipo (id_tipo_allegato, area_allegato) VALUES (1, 'QUEST')`);
  const write = async () => {
    await dataFolder.write('Ordini/AreeDoc/5_aree_doc.json', '{"aree_doc": [{"id_tipo": 1, "desc": "Contract"}, {"id_tipo": 2, "desc": "Photo"}]}');
    await dataFolder.write('Ordini/AreeDoc/7_aree_doc.json', '{"aree_doc": [{"id_tipo": 1, "desc": "Signed contract"}, {"desc": "No id"}]}');
    await dataFolder.write('Ordini/AreeDoc/6_aree_doc.json', '{"aree_doc": null}');
    await dataFolder.write('Ordini/AreeDoc/8_aree_doc.json', 'null');
  };
  await write();
  await upgrade(db, 248);
  expect((await dataFolder.list('Ordini/AreeDoc')).map(({ name }) => name)).toEqual(['8_aree_doc.json']);
  await write(); // as if the app had been killed before the files were deleted
  await after(db);
  expect(await db.select(sql`SELECT id_tipo_allegato, descrizione, ottimizza_img FROM allegato_tipo WHERE area_allegato = 'DOCUM'`)).toEqual([
    { id_tipo_allegato: 1, descrizione: 'Signed contract', ottimizza_img: 'N' }, { id_tipo_allegato: 2, descrizione: 'Photo', ottimizza_img: 'N' },
  ]);
});
