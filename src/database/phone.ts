// The database of a phone. It is a file outside the web view, whose own files the system may delete.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { NativeDatabase } from '#device/native-database.ts';
import type { Call } from './database.ts';
import type { Command, Result } from './engine.ts';
import { pragmas } from './pragmas.ts';

/** The older app has left its database under the same name. */
const file = 'anagrafica.db';

/** So many rows are one message. Java needs several times its size in memory. */
const MOST = 1000;

/** Opens the database with the phone's plugin. `take` returns the content of a file in the cache folder, which is no longer needed there. */
export async function openOnPhone(native: NativeDatabase, take: (name: string) => Promise<Uint8Array<ArrayBuffer>>): Promise<Call> {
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
  async function exported(changes: readonly Command[]): Promise<Uint8Array<ArrayBuffer>> {
    const copy = 'copy.db';
    await native.export({ file, copy, changes }).catch(told);
    return take(copy);
  }
  await native.open({ file });
  for (const pragma of ['busy_timeout = 5000', 'fullfsync = ON', ...pragmas]) await execute({ sql: `PRAGMA ${pragma}` });
  return ((job, argument) => (job === 'export' ? exported(argument as readonly Command[]) : execute(argument as Command))) as Call;
}

function told(error: Error): never {
  throw error.message === 'database or disk is full' ? new Failure(text('mob.G_DeviceFull'), { cause: error }) : error;
}
