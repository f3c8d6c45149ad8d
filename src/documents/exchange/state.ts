// Whether documents are provisional, and how far their exchange with the server has come.
import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { openOrder } from '../header.ts';
import { changeOrders } from '../storage/merge.ts';
import { storedFields } from '../stored-fields.ts';

/** Makes documents provisional ("P") or confirmed ("C"). This is a change that has to be sent, unless they are so already. */
export async function idO_setStatoDoc(db: Sql, stato: 'P' | 'C', ids: readonly number[]): Promise<void> {
  const others = await db.select<{ id: number }>(sql`SELECT id_app AS id FROM documenti WHERE stato IS NOT ${stato} AND id_app IN ${oneOf(ids)}`);
  const changed = others.map(({ id }) => id);
  await step('statoDoc', changeOrders(db, changed, (db) => update(db, 'documenti', { stato }, sql`id_app IN ${oneOf(changed)}`)), 'mob.G_ImpossibileAggiornareDati');
  await refreshOrders(db, ids);
}

/** Shows in documents that are open what is stored now. */
export async function refreshOrders(db: Sql, ids: readonly number[]): Promise<void> {
  const open = ids.filter(openOrder);
  if (open.length === 0) return;
  for (const document of await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app IN ${oneOf(open)}`)) {
    const order = openOrder(document.id_app)!;
    const fields = await storedFields(document, order.value);
    order.value = { ...order.value, ...fields };
  }
}
