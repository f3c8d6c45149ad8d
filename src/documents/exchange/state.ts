// Whether documents are provisional, and how far their exchange with the server has come.
import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { openOrder, type DocumentHeader } from '../header.ts';

/** Makes documents provisional ("P") or confirmed ("C"). This is a change that has to be sent. */
export async function idO_setStatoDoc(db: Sql, stato: 'P' | 'C', ids: readonly number[], time?: number): Promise<void> {
  const change = { stato, modificato_sn: 'S', tentato_invio: 'N', ...time && { whenlog: time } };
  await step('statoDoc', update(db, 'documenti', change, sql`id_app IN ${oneOf(ids)}`), 'mob.G_ImpossibileAggiornareDati');
  await refreshOrders(db, ids);
}

type Exchanged = 'id_sogg' | 'id_prosp' | 'id_mrv' | 'id_doc_erp' | 'stato' | 'err_trasf_mrv' | 'err_trasf_erp' | 'modificato_sn' | 'tentato_invio' | 'stato_all';

/** Shows in documents that are open what an exchange has changed. */
export async function refreshOrders(db: Sql, ids: readonly number[]): Promise<void> {
  const rows = await db.select<Pick<DocumentiRow, Exchanged> & { readonly id_app: number }>(sql`
    SELECT id_app, id_sogg, id_prosp, id_mrv, id_doc_erp, stato, err_trasf_mrv, err_trasf_erp, modificato_sn, tentato_invio, stato_all
    FROM documenti WHERE id_app IN ${oneOf(ids)}`);
  for (const now of rows) {
    const order = openOrder(now.id_app);
    if (order) order.value = { ...order.value, ...now as Pick<DocumentHeader, Exchanged> };
  }
}
