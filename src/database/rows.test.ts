import { expect, test } from 'vitest';
import { rowTypes } from './description.ts';
import { memoryDatabase } from './memory.ts';
import schema from './schema.sql?raw';
import views from './views.sql?raw';

test('rows.ts describes the tables and views of the newest version (after a new step: npx vitest run database/rows -u)', async () => {
  const types = await rowTypes(await memoryDatabase(), schema + views, (tables) => `/** The row of each table. */\nexport interface Tables {\n${tables}}\n`);
  await expect(`// Written by rows.test.ts.\n${types}`).toMatchFileSnapshot('rows.ts');
});
