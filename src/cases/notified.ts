import type { Sql } from '#database/database.ts';
import { show } from '#ui/stack.ts';
import { refreshCases } from './list/refresh.ts';

/** Opens the case that a notification is about. The other cases of its company are brought up to date meanwhile. */
export async function openNotifiedCase(db: Sql, id: number, company: number): Promise<void> {
  void refreshCases(db, true, company);
  await show('AvanzaPratica', { id, company });
}
