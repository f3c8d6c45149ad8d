// The database of a phone. It is a file outside the web view, whose own files the system may delete.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { NativeDatabase } from '#device/native-database.ts';
import type { Call } from './database.ts';
import type { Command, Engine, Result } from './engine.ts';
import { forDatabase } from './pragmas.ts';

/** The older app has left its database under the same name. */
const file = 'anagrafica.db';

/** So many rows are one message. Java needs several times its size in memory. */
const MOST = 1000;

/** Whole files are exchanged with the plugin through the cache folder. */
interface Exchange {
  /** Takes a file out of that folder. */
  take(name: string): Promise<Uint8Array<ArrayBuffer>>;
  /** Is called if the phone has no database yet. It can put one into that folder, and open it. */
  earlier?(open: (name: string) => Promise<unknown>): Promise<void>;
}

/** Opens the database with the phone's plugin. */
export async function openOnPhone(native: NativeDatabase, { take, earlier }: Exchange): Promise<Call> {
  async function execute({ sql, params = [], runs = 1 }: Command): Promise<Result> {
    const width = params.length / runs;
    let result: Result = { columns: [], values: [], changes: 0 };
    for (let run = 0; run < runs; run += MOST) { // several runs are always a part of a transaction
      const next = Math.min(run + MOST, runs);
      const part = await native.execute({ file, sql, params: params.slice(run * width, next * width), runs: next - run }).catch(told);
      result = { ...part, changes: result.changes + part.changes };
    }
    return result;
  }
  async function exported(changes: Parameters<Engine['export']>[0]): Promise<Uint8Array<ArrayBuffer>> {
    const copy = 'copy.db';
    await native.export({ file, copy, changes }).catch(told);
    return take(copy);
  }
  const { isNew } = await native.open({ file });
  if (isNew) await earlier?.((from) => native.open({ file, from }));
  await Promise.all(forDatabase.map((pragma) => execute({ sql: `PRAGMA ${pragma}` }))); // one after another, like all statements
  return ((job, argument) => (job === 'export' ? exported(argument as readonly Command[]) : execute(argument as Command))) as Call;
}

function told(error: Error): never {
  throw error.message === 'database or disk is full' ? new Failure(text('mob.G_DeviceFull'), { cause: error }) : error;
}
