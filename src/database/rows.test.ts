import { expect, test } from 'vitest';
import { memoryDatabase } from './memory.ts';
import schema from './schema.sql?raw';
import { sql } from './sql.ts';

/** The type of a column's values, from its declaration. A computed column of a view has no type unless it is written as CAST(… AS TEXT). */
function typeOf(declared: string): string {
  if (/INT/i.test(declared)) return 'number';
  if (/CHAR|TEXT/i.test(declared)) return 'string';
  return /^(BLOB)?$/.test(declared) ? 'string | number' : 'Amount';
}

test('rows.ts describes the tables and views of the newest version (after a new step: npx vitest run database/rows -u)', async () => {
  const db = await memoryDatabase();
  const comments = new Map([...schema.matchAll(/-- (.*)\nCREATE \w+ (\w+)/g)].map(([, comment, name]) => [name, comment]));
  const columns = await db.select<{ object: string; kind: 'table' | 'view'; name: string; type: string; notnull: 0 | 1; pk: number }>(sql`
    SELECT o.name AS object, o.type AS kind, c.* FROM sqlite_schema o JOIN pragma_table_info(o.name) c
    WHERE o.type IN ('table', 'view') AND o.name NOT LIKE 'sqlite_%' ORDER BY o.name, cid`);
  let text = "// Written by rows.test.ts.\nimport type { Amount } from '#base/amount.ts';\n";
  let last = '';
  const rowOf = (object: string): string => `${object.replace(/(?:^|_)(.)/g, (_, first: string) => first.toUpperCase())}Row`;
  for (const { object, name, type, notnull, pk } of columns) {
    if (object !== last) {
      text += `${last && '}\n'}\n/** ${comments.get(object)} */\n`;
      text += `export interface ${rowOf(object)} {\n`;
    }
    text += `  ${name}: ${typeOf(type)}${notnull || pk ? '' : ' | null'};\n`;
    last = object;
  }
  const tables = new Set(columns.filter(({ kind }) => kind === 'table').map(({ object }) => object));
  text += `}\n\n/** The row of each table. */\nexport interface Tables {\n${[...tables].map((table) => `  ${table}: ${rowOf(table)};\n`).join('')}`;
  await expect(`${text}}\n`).toMatchFileSnapshot('rows.ts');
});
