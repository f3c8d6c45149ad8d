// Who wins if the user and the office change the same order.
//
// What the user has changed since the server had it stays, and all else is the office's. So whatever the user changes, he changes in `changeOrders`, which notes what the
// server had until then. What is sent is noted, too, until there is an answer (unanswered.ts). When the server's copy comes, `merged` puts both together.
import { combined } from '#base/changes.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { editedRows } from '#core/server/edits.ts';
import type { Sql } from '#database/database.ts';
import { update, type NewRow } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { contentOf, groups, isSame, signed, type Content } from './content.ts';
import { triedOrders } from './unanswered.ts';

interface Edited extends Pick<DocumentiRow, 'id_app' | 'modificato_sn' | 'whenlog'> { readonly content?: Content | undefined }

/** What the server had of the orders that wait to be sent, with the time of its copy. */
export const editedOrders = editedRows<Edited>('documenti', ({ id_app, modificato_sn }) => [id_app, modificato_sn === 'S']);

/** Changes columns of orders for the user, and what else he changes in them. They have to be sent again. */
export const changeOrders = <T>(db: Sql, ids: readonly number[], columns: NewRow<'documenti'>, others: (db: Sql) => Promise<T>): Promise<T> => db.transaction(async (db) => {
  const state = { modificato_sn: 'S', tentato_invio: 'N', whenlog: Date.now() };
  for (const order of await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app IN ${oneOf(ids)}`)) {
    const content = order.modificato_sn === 'S' ? undefined : await contentOf(db, order); // one that waits has been changed before
    await editedOrders.note(db, { ...order, content }, { ...state, content });
  }
  const changed = await update(db, 'documenti', { ...columns, ...state }, sql`id_app IN ${oneOf(ids)}`);
  if (changed < ids.length) throw new Failure(text('mob.Doc_DocNonRiconosciuto')); // one was deleted while a list of articles was still open for it
  return others(db);
});

/** The content that an order has once the server's copy has come. If the office has changed what the customer has signed, all stays as it was signed, and is sent again. */
export function merged(order: DocumentiRow, mine: Content, there: Content): Content {
  if (order.stato_all === 'S' && !isSame(mine, there, signed)) return mine;
  if (order.modificato_sn !== 'S') return there;
  return combined(mine, there, [triedOrders.attempt(order.id_app)?.content, editedOrders.before(order)?.content], groups);
}
