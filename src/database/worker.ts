// The worker that owns the database file and runs its statements one after the other.
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import type { Call } from './database.ts';
import { Engine } from './engine.ts';
import { beginJob, joinWrites, lastFailure } from './joined-writes.ts';

const PRAGMAS = [
  'locking_mode = EXCLUSIVE', 'journal_mode = WAL', 'synchronous = FULL', 'cache_size = -32768', 'foreign_keys = OFF',
  'wal_autocheckpoint = 8000', // during a download many pages change again and again, and this way each is copied into the database only once
];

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

async function open(): Promise<Engine> {
  const sqlite3 = await loaded;
  const install = () => sqlite3.installOpfsSAHPoolVfs({
    name: 'anagrafica',
    preserveOnInitFailure: true, // by default the library deletes the database if a file is still locked
    forceReinitIfPreviouslyFailed: true,
  } as Parameters<typeof sqlite3.installOpfsSAHPoolVfs>[0]);
  let pool: Awaited<ReturnType<typeof install>> | undefined;
  for (let attempt = 1; !pool; attempt++) {
    try {
      pool = await install();
    } catch (error) {
      if (attempt === 20 || (error as Error).name !== 'NoModificationAllowedError') throw error;
      await new Promise((resolve) => setTimeout(resolve, 100)); // the files of the last window are still being closed
    }
  }
  await pool.reserveMinimumCapacity(6); // a first start that was killed may have created fewer files
  const engine = new Engine(sqlite3, new pool.OpfsSAHPoolDb('/anagrafica.db'));
  for (const pragma of PRAGMAS) engine.execute({ sql: `PRAGMA ${pragma}` });
  return engine;
}

const engine = own().then(open); // at once, before the app asks for it
engine.catch(() => {}); // the error is reported to each call

onmessage = async ({ data: [job, argument] }: MessageEvent<Parameters<Call>>) => {
  try {
    const database = await engine;
    beginJob();
    const result = database[job](argument as never);
    postMessage({ result }, { transfer: result instanceof Uint8Array ? [result.buffer] : [] }); // moves the file instead of copying it
  } catch (error) {
    postMessage({ error: (error as Error).message.includes('disk I/O error') && lastFailure || error });
  }
};
