// The worker that owns the database file and runs its statements one after the other.
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import type { Answer } from './browser.ts';
import type { Call } from './database.ts';
import { Engine } from './engine.ts';
import { beginJob, joinWrites, lastFailure } from './joined-writes.ts';
import { forDatabase } from './pragmas.ts';

joinWrites();
const loaded = sqlite3InitModule();
const answer = (answer: Answer, transfer: Transferable[] = []): void => postMessage(answer, { transfer });

/** Waits until this window may use the database, because only one can at a time. Reports first whether it has to wait, and then that it is its turn. */
async function own(): Promise<void> {
  const { held } = await navigator.locks.query();
  answer({ result: held?.some(({ name }) => name === 'database') });
  await new Promise<void>((resolve) => {
    void navigator.locks.request('database', () => { resolve(); return new Promise(() => {}); }); // held as long as this worker lives
  });
  answer({});
}

type Pool = Awaited<ReturnType<Awaited<typeof loaded>['installOpfsSAHPoolVfs']>>;

/** What Chromium and Safari say of a file that is still open in a worker that has just ended. */
const stillOpen = ['NoModificationAllowedError', 'InvalidStateError'];

/** Opens the browser's files in which SQLite keeps its own. */
async function openPool(): Promise<Pool> {
  const sqlite3 = await loaded;
  const install = () => sqlite3.installOpfsSAHPoolVfs({
    name: 'anagrafica',
    preserveOnInitFailure: true, // by default the library deletes the database if a file is still locked
    forceReinitIfPreviouslyFailed: true,
  } as Parameters<typeof sqlite3.installOpfsSAHPoolVfs>[0]);
  let pool: Pool | undefined;
  for (let attempt = 1; !pool; attempt++) {
    try {
      pool = await install();
    } catch (error) {
      if (attempt === 20 || !stillOpen.includes((error as Error).name)) throw error;
      await new Promise((resolve) => setTimeout(resolve, 100)); // the files of the last window are still being closed
    }
  }
  await pool.reserveMinimumCapacity(6); // a first start that was killed may have created fewer files
  return pool;
}

async function open(pool: Pool): Promise<Engine> {
  const engine = new Engine(await loaded, new pool.OpfsSAHPoolDb('/anagrafica.db'));
  for (const pragma of forDatabase) engine.execute({ sql: `PRAGMA ${pragma}` });
  return engine;
}

const engine = own().then(openPool).then(open); // at once, before the app asks for it
engine.catch(() => {}); // the error is reported to each call

onmessage = async ({ data: [job, argument] }: MessageEvent<Parameters<Call>>) => {
  try {
    const database = await engine;
    try {
      beginJob();
    } catch {
      return answer({ isClosed: true });
    }
    const result = database[job](argument as never);
    answer({ result }, result instanceof Uint8Array ? [result.buffer] : []); // moves the file instead of copying it
  } catch (error) {
    answer({ error: (error as Error).message.includes('disk I/O error') && lastFailure || error });
  }
};
