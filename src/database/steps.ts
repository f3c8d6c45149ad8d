// All upgrade steps. They have a file of their own, so that a start without an upgrade doesn't load them.
import type { Sql } from './database.ts';
import type { Query } from './sql.ts';

export interface Step {
  /** The statements of the change. A function can do other work first, and returns the statements. */
  readonly default: readonly Query[] | ((db: Sql) => Promise<readonly Query[]>);
  /** Work after the change. It is repeated if the app was killed in the meantime, so it must not store anything twice. */
  readonly after?: (db: Sql) => Promise<void>;
}
export type Steps = Readonly<Record<number, Step>>;

const files = Object.entries(import.meta.glob<Step>(['./steps/[0-9]*.ts', '!**/*.test.ts'], { eager: true }));

/** The steps by version. Most versions change nothing and have no step. */
export const steps: Steps = Object.fromEntries(files.map(([path, step]) => [parseInt(path.slice('./steps/'.length)), step]));
