// The views. They hold no data, so no upgrade step changes them: they are made anew if they differ from their description.
import type { Sql } from './database.ts';
import { sql } from './sql.ts';

/** Makes the views that a text describes. An older app may have left others under their names. Every start calls this. */
export async function createViews(db: Sql, description: string): Promise<void> {
  const there = new Set((await db.select<{ text: string }>(sql`SELECT sql AS text FROM sqlite_schema WHERE type = 'view'`)).map(({ text }) => text));
  const different = [...description.matchAll(/^CREATE VIEW (\w+).*?(?=;$)/gms)].filter(([text]) => !there.has(text));
  if (different.length === 0) return;
  await db.transaction(async (db) => {
    for (const [text, name] of different) {
      await db.run({ text: `DROP VIEW IF EXISTS ${name}`, params: [] });
      await db.run({ text, params: [] });
    }
  });
}
