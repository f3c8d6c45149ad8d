import type { Sql } from '#database/database.ts';
import { unmasked } from '#ui/mask.ts';
import { find, isInFront, open } from '#ui/stack.ts';
import { refreshCases } from './list/refresh.ts';

/** Opens the case that a notification is about. The other cases of its company are brought up to date meanwhile. */
export async function openNotifiedCase(db: Sql, id: number, company: number): Promise<void> {
  void refreshCases(db, true, company);
  const shown = find('AvanzaPratica');
  await (shown && isInFront(shown) ? unmasked(() => shown.show({ id, company })) : open('AvanzaPratica', { id, company }));
}
