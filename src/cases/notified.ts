import type { Sql } from '#database/database.ts';
import { refreshCases } from './list/refresh.ts';
import { openCase } from './open-case.ts';

/** Opens the case that a notification is about. The other cases of its company are brought up to date meanwhile. */
export async function openNotifiedCase(db: Sql, id: number, company: number): Promise<void> {
  void refreshCases(db, true, company);
  await openCase(db, id, company);
}
