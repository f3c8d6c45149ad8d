import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test("the number that was stored as a customer's mobile number becomes its fax number", async () => {
  const db = await memoryDatabase(152);
  await db.run(sql`INSERT INTO anasog (rag_soc_1, cell, tipo) VALUES ('Alfa', '0543 1', 'S'), ('Beta', '333 2', 'P')`);
  await upgrade(db, 153);
  expect(await db.select(sql`SELECT cell, fax FROM vsg_anasog`)).toEqual([{ cell: null, fax: '0543 1' }, { cell: '333 2', fax: null }]);
});
