import { expect, test } from 'vitest';
import { sql } from './sql.ts';

test('the database opens after a first start that was killed, and can be exported as a file and imported again', async () => {
  const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('.anagrafica', { create: true });
  await (await folder.getDirectoryHandle('.opaque', { create: true })).getFileHandle('the only one', { create: true });
  const { connect } = await import('./connect.ts'); // this import opens the database
  const db = await connect(() => {});
  await db.run(sql`CREATE TABLE IF NOT EXISTS stock (name TEXT)`);
  await db.run(sql`INSERT INTO stock VALUES ('a secret'), ('a bolt')`);
  const file = await db.export([sql`DELETE FROM stock WHERE name = 'a secret'`]);
  expect(new TextDecoder('latin1').decode(file)).not.toContain('secret');
  expect(await db.select(sql`SELECT name FROM stock`)).toHaveLength(2);
  await db.import(file);
  expect(await db.select(sql`SELECT name FROM stock`)).toEqual([{ name: 'a bolt' }]);
});
