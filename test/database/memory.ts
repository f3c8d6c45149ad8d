// In place of #database/memory.ts: the databases of the tests are files of the plugin.
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Database, type Call } from '#database/database.ts';
import { openOnPhone } from '#database/phone.ts';
import { newest, upgrade } from '#database/upgrade.ts';
import { PluginProcess } from './plugin.ts';

const root = `/dev/shm/phones-${process.pid}`; // in memory, because the upgrade of a new database waits for the disk 200 times
let phones = 0;
let plugin: PluginProcess | undefined;

/** The folder of a new phone, with a database if one is given, and what SQLite has written beside it. */
export async function newPhone(database?: Uint8Array, journal?: Uint8Array): Promise<string> {
  const folder = join(root, String(++phones));
  await mkdir(folder, { recursive: true });
  if (database) await writeFile(join(folder, 'anagrafica.db'), database);
  if (journal) await writeFile(join(folder, 'anagrafica.db-journal'), journal);
  return folder;
}

export const removePhones = (): Promise<void> => rm(root, { recursive: true, force: true });

/** Opens the database of a phone as the app does. */
export const openIn = (folder: string, process = plugin ??= new PluginProcess()): Promise<Call> =>
  openOnPhone(process.on(folder), { take: async (name) => new Uint8Array(await readFile(join(folder, name))) });

/** Only tests import a database: they go on with another phone that has it. */
async function replaceable(database?: Uint8Array): Promise<Call> {
  let call = await openIn(await newPhone(database));
  const replace = async (database: Uint8Array): Promise<void> => {
    const next = await openIn(await newPhone(database));
    await next('execute', { sql: 'SELECT count(*) FROM sqlite_schema' });
    call = next;
  };
  return ((job, argument) => (job === 'import' ? replace(argument as Uint8Array) : call(job, argument))) as Call;
}

const images = new Map<number, Uint8Array>();

export async function memoryDatabase(version = newest, patience?: number): Promise<Database> {
  const image = images.get(version);
  const db = new Database(await replaceable(image), patience);
  if (image) return db;
  await upgrade(db, version);
  images.set(version, await db.export());
  return db;
}
