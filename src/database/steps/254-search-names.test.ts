import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

test.each([
  ['S', 'alfa', '--', 'ALFA'],
  ['S', ' -- ', 'beta ', 'BETA'],
  ['S', 'alfa', null, 'ALFA'],
  ['C', 'alfa', 'beta', 'BETA alfa'],
  ['U', 'alfa', 'beta', 'BETA alfa'],
  ['P', 'alfa', 'beta', 'ALFA beta'],
  ['S', '--', ' ', null],
])('a person of kind %s with the names %s and %s is found as %s', async (kind, first, second, found) => {
  const db = await memoryDatabase(253);
  await db.run(sql`INSERT INTO anasog (tipo, rag_soc_1, rag_soc_2) VALUES (${kind}, ${first}, ${second})`);
  await upgrade(db, 254);
  expect(await db.select(sql`SELECT rag_soc_ric FROM vsg_anasog`)).toEqual([{ rag_soc_ric: found }]);
});
