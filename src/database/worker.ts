// The worker that owns the database file and runs its statements one after the other.
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import type { Call } from './database.ts';
import { Engine } from './engine.ts';
import { beginJob, joinWrites, lastFailure } from './joined-writes.ts';
import { pragmas } from './pragmas.ts';

joinWrites();
const loaded = sqlite3InitModule();

/** Waits until this window may use the database, because only one can at a time. Reports first whether it has to wait, and then that it is its turn. */
async function own(): Promise<void> {
  const { held } = await navigator.locks.query();
  postMessage({ result: held?.some(({ name }) => name === 'database') });
  await new Promise<void>((resolve) => {
    void navigator.locks.request('database', () => { resolve(); return new Promise(() => {}); }); // held as long as this worker lives
  });
  postMessage({});
}

/** Another database: its file in pieces, and what SQLite has written beside it, by the end of the name. */
export interface Adopted { readonly logs: Readonly<Record<string, Uint8Array>>; readonly pieces: MessagePort }

type Pool = Awaited<ReturnType<Awaited<typeof loaded>['installOpfsSAHPoolVfs']>>;
const POOL = 'anagrafica';
const FILE = '/anagrafica.db';

/** Opens the browser's files in which SQLite keeps its own. */
async function openPool(): Promise<Pool> {
  const sqlite3 = await loaded;
  const install = () => sqlite3.installOpfsSAHPoolVfs({
    name: POOL,
    preserveOnInitFailure: true, // by default the library deletes the database if a file is still locked
    forceReinitIfPreviouslyFailed: true,
  } as Parameters<typeof sqlite3.installOpfsSAHPoolVfs>[0]);
  let pool: Pool | undefined;
  for (let attempt = 1; !pool; attempt++) {
    try {
      pool = await install();
    } catch (error) {
      if (attempt === 20 || (error as Error).name !== 'NoModificationAllowedError') throw error;
      await new Promise((resolve) => setTimeout(resolve, 100)); // the files of the last window are still being closed
    }
  }
  await pool.reserveMinimumCapacity(6); // a first start that was killed may have created fewer files
  return pool;
}

async function open(): Promise<Engine> {
  const engine = new Engine(await loaded, new (await pool).OpfsSAHPoolDb(FILE));
  try {
    for (const pragma of pragmas) engine.execute({ sql: `PRAGMA ${pragma}` });
  } catch (error) {
    engine.close();
    throw error;
  }
  return engine;
}

const pool = own().then(openPool); // at once, before the app asks for it
let engine = pool.then(open);
engine.catch(() => {}); // the error is reported to each call

/**
 * Puts the file of another database into the place of the own one, which is still empty. It gets its name only when it is complete, so that an interruption
 * leaves an empty database again, and so does a file without a version.
 */
async function adopt({ logs, pieces }: Adopted): Promise<void> {
  const files = await pool;
  (await engine).close();
  try {
    files.unlink(FILE);
    for (const [end, log] of Object.entries(logs)) (await loaded).capi.sqlite3_js_vfs_create_file(POOL, FILE + end, log);
    await files.importDb(FILE, () => next(pieces));
    engine = open();
    const { values } = (await engine).execute({ sql: "SELECT valore FROM cfg_prop WHERE codice = 'DBVER'" });
    if (values.length === 0) throw new Error('The database of the older app has no DBVER');
  } catch (error) {
    await engine.then((engine) => engine.close(), () => {});
    for (const file of files.getFileNames()) files.unlink(file);
    engine = open();
    throw error;
  }
}

/** Asks the app for the next piece. */
const next = (pieces: MessagePort): Promise<Uint8Array | undefined> => new Promise((resolve, reject) => {
  pieces.onmessage = ({ data: { piece, error } }) => (error ? reject(error) : resolve(piece));
  pieces.postMessage('');
});

onmessage = async ({ data: [job, argument] }: MessageEvent<Parameters<Call> | ['adopt', Adopted]>) => {
  try {
    if (job === 'adopt') return postMessage({ result: await adopt(argument as Adopted) });
    const database = await engine;
    beginJob();
    const result = database[job](argument as never);
    postMessage({ result }, { transfer: result instanceof Uint8Array ? [result.buffer] : [] }); // moves the file instead of copying it
  } catch (error) {
    postMessage({ error: (error as Error).message.includes('disk I/O error') && lastFailure || error });
  }
};
