// Describes the tables and views of a database, for the tests of the finished schemas.
import type { Database } from './database.ts';
import { oneOf, sql } from './sql.ts';

/** Lists all columns of the tables, views and indexes, and all references. The columns of a view may be in any order. */
export async function structure(db: Database): Promise<string[]> {
  const lines = await db.select<{ line: string }>(sql`
    SELECT 'table ' || t.name || ': ' || c.name || ' ' || upper(c.type) || iif(c."notnull", ' NOT NULL', '') || ifnull(' DEFAULT ' || c.dflt_value, '')
      || iif(c.pk, ' KEY ' || c.pk || iif(t.sql LIKE '%AUTOINCREMENT%', ' AUTOINCREMENT', ''), '') AS line, t.name, c.cid
    FROM sqlite_schema t JOIN pragma_table_info(t.name) c WHERE t.type = 'table' AND t.name NOT LIKE 'sqlite_%'
    UNION ALL SELECT 'table ' || t.name || ': ' || f."from" || ' REFERENCES ' || f."table" || ' (' || f."to" || ')', t.name, f.id
    FROM sqlite_schema t JOIN pragma_foreign_key_list(t.name) f WHERE t.type = 'table'
    UNION ALL SELECT 'index ' || i.name || ': ' || i.tbl_name || '.' || c.name, i.name, c.seqno
    FROM sqlite_schema i JOIN pragma_index_info(i.name) c WHERE i.type = 'index' AND i.name NOT LIKE 'sqlite_%'
    UNION ALL SELECT 'view ' || v.name || ': ' || c.name, v.name, c.name
    FROM sqlite_schema v JOIN pragma_table_info(v.name) c WHERE v.type = 'view'
    ORDER BY 2, 3`);
  return lines.map(({ line }) => line);
}

/** The type of a column's values, from its declaration. A computed column of a view has no type unless it is written as CAST(… AS TEXT). */
function typeOf(declared: string): string {
  if (/INT/i.test(declared)) return 'number';
  if (/CHAR|TEXT/i.test(declared)) return 'string';
  return /^(BLOB)?$/.test(declared) ? 'string | number' : 'Amount';
}

/** Writes the types of the rows of all tables and views that a schema describes. `tables` writes the type that lists those of the tables. */
export async function rowTypes(db: Database, schema: string, tables: (entries: string) => string): Promise<string> {
  const comments = new Map([...schema.matchAll(/-- (.*)\nCREATE \w+ (\w+)/g)].map(([, comment, name]) => [name!, comment]));
  const columns = await db.select<{ object: string; kind: 'table' | 'view'; name: string; type: string; notnull: 0 | 1; pk: number }>(sql`
    SELECT o.name AS object, o.type AS kind, c.* FROM sqlite_schema o JOIN pragma_table_info(o.name) c
    WHERE o.type IN ('table', 'view') AND o.name IN ${oneOf([...comments.keys()])} ORDER BY o.name, cid`);
  let text = '';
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
  const names = new Set(columns.filter(({ kind }) => kind === 'table').map(({ object }) => object));
  return `import type { Amount } from '#base/amount.ts';\n${text}}\n\n${tables([...names].map((table) => `  ${table}: ${rowOf(table)};\n`).join(''))}`;
}
