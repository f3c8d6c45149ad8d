// What the user has changed of an order: nothing, only what is beside its content, or the content. The office may correct the order meanwhile. Then its content counts,
// unless the user has changed that, too.
import { editedRows } from '#core/server/edits.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { attemptAsIs } from './unanswered.ts';

/** What is beside the content of an order: it changes neither what is delivered nor the price. The notes are in a file of their own; `note` tells whether there are any. */
const beside = ['stato', 'note', 'rif_sogg', 'id_dest', 'dest_rs1', 'dest_rs2', 'dest_ind', 'dest_loc'] as const;
type Beside = Partial<Pick<DocumentiRow, typeof beside[number]>>;

export const isBeside = (changes: Partial<DocumentiRow>): changes is Beside => Object.keys(changes).every((column) => (beside as readonly string[]).includes(column));

export const editedOrders = editedRows<DocumentiRow>('documenti', ({ id_app, modificato_sn }) => [id_app, modificato_sn === 'S']);

/**
 * What the server had in the columns that the user has changed, with the time of its copy. There is no answer if he has changed the content, or if the customer has
 * signed it. After a lost answer the server may have the content as it is here: any copy that is newer than the one before has it.
 */
export function serverHad(order: DocumentiRow): Partial<DocumentiRow> | undefined {
  if (order.stato_all === 'S') return undefined;
  const attempt = attemptAsIs(order);
  return editedOrders.before(order) ?? (attempt && { whenlog: attempt.before ?? null });
}

/** Changes orders beside their content. They have to be sent again. */
export const changeBeside = (db: Sql, ids: readonly number[], change: Beside): Promise<void> => db.transaction(async (db) => {
  const changes = { ...change, modificato_sn: 'S', tentato_invio: 'N', whenlog: Date.now() };
  for (const order of await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app IN ${oneOf(ids)}`)) {
    await editedOrders.note(db, order, changes, serverHad);
  }
  await update(db, 'documenti', changes, sql`id_app IN ${oneOf(ids)}`);
});
