import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { COLUMNS, ROWS, unlockKey } from '../rules/unlock-keys.ts';

/** The key for which the user must ask the back office for a code. */
export const randomKey = (): string => unlockKey(Math.floor(Math.random() * ROWS), Math.floor(Math.random() * COLUMNS));

/** Fails unless the code belongs to the key. */
export async function checkUnlockCode(db: Sql, key: string, typed: string): Promise<void> {
  const wrong = text('mob.Cohv_CodiceSboccoErrato');
  const [row] = await db.select<{ codice: string }>(sql`SELECT codice FROM codici WHERE chiave = ${key}`).catch(worded(() => `${wrong} (1)`));
  if (!row) throw new Failure(`${wrong} (0)`);
  if (row.codice.toUpperCase() !== typed.toUpperCase()) throw new Failure(wrong);
}
