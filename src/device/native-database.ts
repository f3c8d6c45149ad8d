// The databases that a phone keeps outside the web view, whose own files the system may delete.
import { Capacitor, registerPlugin } from '@capacitor/core';

type Value = string | number | null;

/** The plugin in native/database/. Each file has a connection of its own, which runs its statements one after another. */
export interface NativeDatabase {
  /**
   * Must be called first, also when the page was loaded anew: a transaction that was open then is undone. With `from` a database in the cache folder takes the
   * place of this one.
   */
  open(options: { file: string; from?: string }): Promise<{ isNew: boolean }>;
  /** Runs a statement several times, each time with the next parameters. The values of all rows come one after another. */
  execute(options: { file: string; sql: string; params: readonly Value[]; runs: number }): Promise<{ columns: string[]; values: Value[]; changes: number }>;
  /** Puts a copy into the cache folder, without what the changes delete. */
  export(options: { file: string; copy: string; changes: readonly { sql: string; params?: readonly Value[] }[] }): Promise<void>;
}

/** A browser has none. */
export const nativeDatabase = Capacitor.isNativePlatform() ? registerPlugin<NativeDatabase>('Database') : undefined;
