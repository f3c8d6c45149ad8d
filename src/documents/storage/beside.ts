// Changes beside the content of an order: its notes, and whether it is provisional. The office may correct the order meanwhile, and then both count.
import { editedRows } from '#core/server/edits.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { triedOrders } from './unanswered.ts';

/** Nothing is known of an order whose content the user has changed. */
export const editedOrders = editedRows<DocumentiRow>('documenti', ({ id_app, modificato_sn }) => [id_app, modificato_sn === 'S']);

/** Changes orders in such a way. They have to be sent again. */
export async function changeBeside(db: Sql, ids: readonly number[], change: Partial<Pick<DocumentiRow, 'stato' | 'note'>>): Promise<void> {
  const changes = { ...change, modificato_sn: 'S', tentato_invio: 'N', whenlog: Date.now() };
  for (const document of await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app IN ${oneOf(ids)}`)) {
    const attempt = triedOrders.attempt(document.id_app);
    const isAsSent = attempt?.sent === document.whenlog && !editedOrders.before(document);
    if (isAsSent) await editedOrders.set(db, document, { whenlog: Number(attempt.before ?? 0) + 1 }); // only a copy that is newer than before can have the content
    await editedOrders.note(db, document, changes);
  }
  await update(db, 'documenti', changes, sql`id_app IN ${oneOf(ids)}`);
}
