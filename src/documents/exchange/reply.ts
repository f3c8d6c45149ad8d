// Stores what the server answers when it gets a document.
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { typesOf } from '../configuration.ts';
import { writeError } from '../storage/errors.ts';
import type { DocumentRecord } from '../storage/record.ts';
import { storeServerCopy } from '../storage/server-copy.ts';

export interface Reply {
  /** The user may not send documents. */
  readonly errmsg_noauth: string | null;
  /** The local id, as it was sent. Without it the server has not taken the document. */
  readonly id_app: string | null;
  readonly id_mrv: number | null;
  /** Is given if the document has reached the ERP. */
  readonly id_doc_erp: string | null;
  readonly whenlog: number | null;
  readonly statoDoc: 'P' | 'C' | null;
  /** The errors of the server and of the ERP, as JSON text. */
  readonly errmsg: string | null;
  readonly errmsg_erp: string | null;
  /** A remark. */
  readonly testo: string | null;
  /** The complete copy of the ERP. */
  readonly doct: DocumentRecord | null;
  /** "S" if the document has to be downloaded again. */
  readonly resync: string | null;
}

/** Reads an error of the server: {"errore":{"testo":"…"}}. Any other text is the error itself. */
export function errorIn(message: string | null | undefined): string {
  if (!message) return '';
  try {
    const { errore } = JSON.parse(message) as { errore: { testo: string } | { testo: string }[] };
    return [errore].flat().map(({ testo }) => testo).join('<br>');
  } catch {
    return message;
  }
}

/** Stores the answer to a document. Everything that belongs to the document gets the ids that it has on the server. */
export async function storeReply(db: Sql, document: DocumentiRow, reply: Partial<Reply>, errors: { mrv: string; erp: string }): Promise<void> {
  const { id_app, id_ditta, cod_doc } = document;
  for (const side of ['mrv', 'erp'] as const) if (errors[side]) await writeError(id_app, side, errors[side]);
  const types = await typesOf(id_ditta!);
  const isProvisional = types.find(({ cod }) => cod === cod_doc)?.prv !== 'N';
  const ids = { id_mrv: reply.id_mrv || document.id_mrv, id_doc_erp: reply.id_doc_erp || document.id_doc_erp };
  const [erp, number] = [ids.id_doc_erp || null, reply.doct?.nr_doc_erp || null];
  await db.transaction(async (db) => {
    await update(db, 'documenti', {
      ...ids, err_trasf_mrv: errors.mrv ? 'S' : 'N', err_trasf_erp: errors.erp ? 'S' : 'N', tentato_invio: 'N',
      ...(reply.id_mrv || reply.id_doc_erp) && { modificato_sn: 'N' }, ...reply.whenlog && { whenlog: reply.whenlog },
      ...reply.statoDoc && { stato: isProvisional ? reply.statoDoc : 'C' },
    }, sql`id_app = ${id_app}`);
    await update(db, 'documenti_r', { id_testa_mrv: ids.id_mrv }, sql`id_testa_app = ${id_app}`);
    await db.run(sql`
      UPDATE mail_doc SET id_doc_mrv = ${ids.id_mrv}, id_doc_erp = ${erp}, nr_doc_erp = coalesce(${number}, nr_doc_erp) WHERE id_doc_app = ${id_app}`);
    await db.run(sql`
      UPDATE pratiche_doc SET id_doc_mrv = ${ids.id_mrv}, id_doc_erp = ${erp}, nr_doc = coalesce(${number}, nr_doc)
      WHERE id_doc_app = ${id_app} OR id_doc_mrv = ${ids.id_mrv}`);
  });
  if (!reply.doct) return;
  await storeServerCopy(db, { ...reply.doct, ...ids }, { types, answers: id_app }).catch(console.error); // it was sent all the same, and the next download brings the copy
}
