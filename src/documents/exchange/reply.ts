// Stores what the server answers when it gets a document.
import { asCode, asFlag, asId, asNumber, asText, recordOf, type Read, type Reader } from '#base/reading.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { typesOf } from '../configuration.ts';
import { writeError } from '../storage/errors.ts';
import { passIds } from '../storage/ids.ts';
import { documentRecord } from '../storage/record.ts';
import { storeServerCopy } from '../storage/server-copy.ts';
import { isUnchanged } from '../storage/unanswered.ts';

/** The texts of an error: those in {"errore":[{"testo":"…"}]}, or whatever else it says. */
function textsOf(error: unknown): string[] {
  if (typeof error !== 'object' || !error) return error ? [`${error as string}`] : [];
  const { errore, testo } = error as Readonly<Record<string, unknown>>;
  return [errore ?? testo ?? Object.values(error)].flat().flatMap(textsOf);
}

/** An error, mostly as JSON text. One without words is still an error. */
const asError: Reader<string> = (sent) => {
  if (!sent) return undefined;
  const plain = (typeof sent === 'string' ? sent : JSON.stringify(sent)).trim();
  let error: unknown = plain;
  try {
    error = JSON.parse(plain);
  } catch { /* it is no JSON */ }
  return textsOf(error).join('<br>') || plain || undefined;
};

export const replyRecord = recordOf({
  /** The user may not send documents. */
  errmsg_noauth: asText,
  /** The local id, as it was sent. Without it the server has not taken the document. */
  id_app: asId,
  id_mrv: asNumber,
  /** Is given if the document has reached the ERP. */
  id_doc_erp: asId,
  whenlog: asNumber,
  statoDoc: asCode,
  /** The errors of the server and of the ERP. */
  errmsg: asError,
  errmsg_erp: asError,
  /** A remark. */
  testo: asText,
  /** The complete copy of the ERP. */
  doct: documentRecord,
  /** "S" if the document has to be downloaded again. */
  resync: asFlag,
});
export type Reply = Read<typeof replyRecord>;

/**
 * Stores the answer to a document. Everything that belongs to the document gets the ids that it has on the server. Whatever the user has changed since it was
 * sent stays, and is still to be sent.
 */
export async function storeReply(db: Sql, document: DocumentiRow, reply: Reply, errors: { mrv: string; erp: string }): Promise<void> {
  const { id_app, id_ditta, cod_doc } = document;
  for (const side of ['mrv', 'erp'] as const) if (errors[side]) await writeError(id_app, side, errors[side]);
  const types = await typesOf(id_ditta!);
  const canBeProvisional = types.find(({ cod }) => cod === cod_doc)?.prv !== 'N';
  const isTaken = Boolean(reply.id_mrv || reply.id_doc_erp);
  const ids = { id_mrv: reply.id_mrv || document.id_mrv, id_doc_erp: reply.id_doc_erp || document.id_doc_erp };
  await db.transaction(async (db) => {
    await update(db, 'documenti', { ...ids, err_trasf_mrv: errors.mrv ? 'S' : 'N', err_trasf_erp: errors.erp ? 'S' : 'N' }, sql`id_app = ${id_app}`);
    await passIds(db, { ...document, ...ids }, reply.doct?.nr_doc_erp);
    await update(db, 'documenti', {
      tentato_invio: 'N', ...reply.statoDoc && { stato: canBeProvisional ? reply.statoDoc : 'C' },
      ...isTaken && { modificato_sn: 'N', whenlog: reply.whenlog }, // without the server's time any copy is newer
    }, isUnchanged(document));
  });
  if (!reply.doct) return;
  const copy = { ...reply.doct, id_mrv: ids.id_mrv ?? undefined, id_doc_erp: ids.id_doc_erp ?? undefined };
  const replaces = { id_app, whenlog: reply.whenlog ?? null };
  await storeServerCopy(db, copy, { types, replaces }).catch(console.error); // it was sent all the same, and the next download brings the copy
}
