import { InBrowser, type Place } from '#base/keys.ts';
import type { NativeDatabase } from '#device/native-database.ts';
import { forKeys } from './pragmas.ts';

/**
 * The place of a phone for `keys`: a small file beside the database. It has a connection of its own, so that no text has to wait for a long transaction, or is
 * undone with it. The first time it takes over what earlier versions of this app kept in the web view.
 */
export async function openKeys(native: NativeDatabase): Promise<Place> {
  const file = 'keys.db';
  const execute = (sql: string, ...params: string[]) => native.execute({ file, sql, params, runs: 1 });
  await native.open({ file });
  await Promise.all(forKeys.map((pragma) => execute(`PRAGMA ${pragma}`)));
  const { values: [tables] } = await execute('SELECT count(*) FROM sqlite_schema');
  if (!tables) {
    await new InBrowser().moveTo(async (texts) => {
      await execute('BEGIN');
      await execute('CREATE TABLE keys (key TEXT PRIMARY KEY, text TEXT NOT NULL)');
      await execute('INSERT INTO keys SELECT key, value FROM json_each(?)', JSON.stringify(Object.fromEntries(texts)));
      await execute('COMMIT');
    });
  }
  return {
    async read() {
      const { values } = await execute('SELECT key, text FROM keys');
      return Array.from({ length: values.length / 2 }, (_, i) => [values[2 * i] as string, values[2 * i + 1] as string] as const);
    },
    write: (key, text) => (text === undefined ? execute('DELETE FROM keys WHERE key = ?', key) : execute('INSERT OR REPLACE INTO keys VALUES (?, ?)', key, text)),
  };
}
