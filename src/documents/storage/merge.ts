// Who wins if the user and the office change the same order:
//
// - What the user has changed since the server had it stays. All else is the office's.
// - In the rows, each article counts for itself, and so does its date of delivery. But if the office has taken out an article that the user has changed or taken out, all
//   rows are the user's: the office may have exchanged it for another one.
// - What the customer has signed stays until his signature has arrived.
// - An order in the ERP is as it is there. If the user has changed it too late, he decides what becomes of his changes (exchange/late-changes.ts).
//
// So whatever the user changes, he changes in `changeOrders`, which notes what the server had until then. What is sent is noted, too, until there is an answer
// (unanswered.ts). When a copy comes from the server, `isNews` tells whether it says anything that the device doesn't know, `staying` tells what of the order stays,
// and server-copy.ts stores the result.
import { combined, differing } from '#base/changes.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { editedRows } from '#core/server/edits.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { enteredColumns } from '../entered-column.ts';
import { isInErp } from '../rules/document.ts';
import { hasArrived, isArticleExchanged, mergedRows, textOf, type WithRows } from './articles.ts';
import { contentOf, groups, signed, type Content } from './content.ts';
import type { Row } from './record.ts';
import { triedOrders } from './unanswered.ts';

interface Edited extends Pick<DocumentiRow, 'id_app' | 'modificato_sn' | 'whenlog'> { readonly content?: Content | undefined }

/** What the server had of the orders that wait to be sent, with the time of its copy. */
export const editedOrders = editedRows<Edited>('documenti', ({ id_app, modificato_sn }) => [id_app, modificato_sn === 'S']);

/** Changes orders for the user. They have to be sent again. */
export const changeOrders = <T>(db: Sql, ids: readonly number[], change: (db: Sql) => Promise<T>): Promise<T> => db.transaction(async (db) => {
  const orders = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app IN ${oneOf(ids)}`);
  if (orders.length < ids.length) throw new Failure(text('mob.Doc_DocNonRiconosciuto')); // one was deleted while a list of articles was still open for it
  if (orders.some(isInErp)) throw new Failure(text('mob.Doc_InErp')); // it has got there while a form was still open for it
  const whenlog = Date.now();
  for (const order of orders) {
    if (order.modificato_sn === 'S') await editedOrders.note(db, order, { whenlog }); // what the server had is known already
    else await editedOrders.note(db, { ...order, content: await contentOf(db, order) }, { whenlog, content: undefined }); // what the order will say is not known yet
  }
  await update(db, 'documenti', { modificato_sn: 'S', tentato_invio: 'N', whenlog }, sql`id_app IN ${oneOf(ids)}`);
  return change(db);
});

/** The time of the last copy that the device has had from the server. */
export function lastTime(order: DocumentiRow): number {
  const before = editedOrders.before(order);
  return (before && { ...order, ...before }.whenlog) ?? 0;
}

/** Whether the server's copy of an order says anything new. Also the version that the device has sent comes back as new: the server may have completed its rows. */
export function isNews(order: DocumentiRow, copy: Pick<DocumentiRow, 'id_doc_erp' | 'whenlog'>): boolean {
  const [time, last] = [copy.whenlog ?? 0, lastTime(order)];
  if (isInErp(copy)) return !hasLateChanges(order) && (!isInErp(order) || time >= last);
  if (order.stato_all === 'S' && order.modificato_sn !== 'S') return last > 0 && time > last; // any other is what was signed, as far as anybody knows
  return time >= last;
}

/** Whether the ERP may lack what the user has changed. Nobody knows it of a change without an answer. A new order is there as it was sent. */
const hasLateChanges = ({ id_app, id_mrv, modificato_sn, whenlog }: DocumentiRow): boolean =>
  modificato_sn === 'S' && (id_mrv !== null || triedOrders.attempt(id_app)?.sent !== whenlog);

/** What the server may have had of an order before the office changed it, the latest version first. */
function versionsBefore(order: DocumentiRow, mine: Content, there: Content): Content[] {
  const sent = triedOrders.attempt(order.id_app)?.content;
  const noted = editedOrders.before(order);
  // Without a noted content only the noted columns have changed: none, or those that an older version of the app has noted.
  const before = noted && (noted.content ?? { ...mine, ...noted });
  return [sent, sent && before && hasArrived(sent, before, there) ? undefined : before].filter((version) => version !== undefined);
}

/** What an order says where it differs from the server's copy. */
export type Staying = Partial<Content & { readonly rows: readonly Row[] }>;

/** What stays of an order now that the server's copy has come, and has to be sent. */
export function staying(order: DocumentiRow, mine: WithRows<Content>, there: WithRows<Content>): Staying {
  const isSigned = order.stato_all === 'S';
  if (order.modificato_sn !== 'S' && !isSigned) return {};
  const versions = versionsBefore(order, mine.content, there.content);
  const now = combined(mine.content, there.content, versions, groups);
  const header = Object.fromEntries([...enteredColumns, 'note' as const].map((name) => [name, (isSigned && signed.includes(name) ? mine.content : now)[name]]));
  const isOld = versions.some((version) => !('delivery' in version)); // an older version of the app has noted what all rows together are recognised by
  const rows = isSigned || isOld || isArticleExchanged(mine.content, there.content, versions) ? mine.rows : mergedRows(now, mine, there);
  return { ...differing(header, there.content), ...textOf(rows) !== textOf(there.rows) && { rows } };
}

/** The server has taken what was sent of an order. What the user has changed meanwhile counts from that. */
export async function noteTaken(db: Sql, id: number, sent: Pick<Edited, 'whenlog' | 'content'>): Promise<void> {
  const [order] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  if (order) await editedOrders.set(db, order, order.modificato_sn === 'S' ? sent : undefined);
}
