import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test("the attachments of a document keep their key, and have another column for that of the server", async () => {
  const db = await memoryDatabase(249);
  await db.run(sql`INSERT INTO documenti_all VALUES (4, 1, 2, 'a.pdf', 'Offer', 'x/a.pdf', 'application/pdf', 30, 17, 'S', 99)`);
  await upgrade(db, 250);
  expect(await db.select(sql`SELECT * FROM documenti_all`)).toEqual([{
    id_documento_all_app: 4, id_documento_all: null, id_allegato: 99, id_doc_testa: 1, id_tipo_allegato: 2, nome_file: 'a.pdf', descrizione: 'Offer',
    path: 'x/a.pdf', mime_type: 'application/pdf', dimensione: 30, whenlog: 17, inviato: 'S',
  }]);
});
