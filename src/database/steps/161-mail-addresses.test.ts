import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test('people keep their mail address; that of a customer is in the new list', async () => {
  const db = await memoryDatabase(160);
  await db.run(sql`INSERT INTO anasog (rag_soc_1, rag_soc_2, tipo, id_sogg, id_qel, id_az_mrv, email) VALUES
    ('Alfa', '', 'S', '7', 70, 5, 'info@alfa.it'), ('Beta', '', 'P', NULL, 9, 5, 'beta@beta.it'), ('Gamma', '', 'S', '8', 80, 5, NULL)`);
  await upgrade(db, 161);
  expect(await db.select(sql`SELECT id_sogg, id_qel, id_az_mrv, email, nota FROM indirizzi_mail_rubr`)).toEqual([
    { id_sogg: '7', id_qel: 70, id_az_mrv: 5, email: 'info@alfa.it', nota: null },
    { id_sogg: null, id_qel: 9, id_az_mrv: 5, email: 'beta@beta.it', nota: null },
  ]);
  expect(await db.select(sql`SELECT dato FROM vsg_contatti WHERE tipo_dato = '3email' ORDER BY 1`))
    .toEqual([{ dato: 'beta@beta.it' }, { dato: 'info@alfa.it' }]);
});
