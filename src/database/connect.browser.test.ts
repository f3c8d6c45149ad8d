import { afterAll, expect, test } from 'vitest';
import type { Database } from './database.ts';
import { sql } from './sql.ts';

const script = (text: string): string => URL.createObjectURL(new Blob([text], { type: 'text/javascript' }));

/** Lets the page close the files of its worker, as the system of an iPhone does. */
function makeFilesClosable(): () => void {
  const channel = new BroadcastChannel('close');
  const closable = `
    const { createSyncAccessHandle } = FileSystemFileHandle.prototype;
    const files = [];
    FileSystemFileHandle.prototype.createSyncAccessHandle = async function () {
      files.push(await createSyncAccessHandle.call(this));
      return files.at(-1);
    };
    new BroadcastChannel('close').onmessage = () => files.forEach((file) => file.close());`;
  const { Worker } = globalThis;
  globalThis.Worker = class extends Worker {
    constructor(url: string | URL, options?: WorkerOptions) {
      super(script(`import '${script(closable)}'; import '${url}';`), options);
    }
  };
  afterAll(() => { globalThis.Worker = Worker; });
  return () => channel.postMessage('');
}

let db: Database;
const closeFiles = makeFilesClosable();

test('the database opens after a first start that was killed, and can be exported as a file and imported again', async () => {
  const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('.anagrafica', { create: true });
  await (await folder.getDirectoryHandle('.opaque', { create: true })).getFileHandle('the only one', { create: true });
  const { connect } = await import('./connect.ts'); // this import opens the database
  db = await connect(() => {});
  await db.run(sql`CREATE TABLE IF NOT EXISTS stock (name TEXT)`);
  await db.run(sql`INSERT INTO stock VALUES ('a secret'), ('a bolt')`);
  const file = await db.export([sql`DELETE FROM stock WHERE name = 'a secret'`]);
  expect(new TextDecoder('latin1').decode(file)).not.toContain('secret');
  expect(await db.select(sql`SELECT name FROM stock`)).toHaveLength(2);
  await db.import(file);
  expect(await db.select(sql`SELECT name FROM stock`)).toEqual([{ name: 'a bolt' }]);
});

test('if the browser has closed the files of the database, they are opened again, and a transaction that was open then is not stored in part', async () => {
  const names = async (): Promise<string[]> => (await db.select<{ name: string }>(sql`SELECT name FROM stock`)).map(({ name }) => name);
  const closed = async (): Promise<void> => { closeFiles(); await new Promise((resolve) => { setTimeout(resolve, 200); }); };
  await closed();
  await db.transaction((db) => db.run(sql`INSERT INTO stock VALUES ('a nut')`));
  await expect(db.transaction(async (db) => {
    await db.run(sql`DELETE FROM stock`);
    await closed();
    await db.run(sql`INSERT INTO stock VALUES ('alone')`).catch(() => {});
    await db.run(sql`INSERT INTO stock VALUES ('alone')`);
  })).rejects.toThrow('closed');
  expect(await names()).toEqual(['a bolt', 'a nut']);
  await db.run(sql`INSERT INTO stock VALUES ('a washer')`);
  expect(await names()).toEqual(['a bolt', 'a nut', 'a washer']);
});
