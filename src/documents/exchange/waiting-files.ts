// Sends the files of documents that the server already has.
import type { FailedUpload } from '#attachments/upload.ts';
import { isDocumentEdited } from '#core/company/unsent.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { idO_uploadAllegatoDocumento } from '../attachments.ts';
import { sendSignedPdfs } from './signed-pdfs.ts';

/** Sends the attachments that wait in the documents for which a condition is true. Returns those that were refused; they go on waiting. */
export async function idO_inviaAllegatiDocNonSincronizzati(db: Sql, condition: Query): Promise<FailedUpload[]> {
  const documents = await db.select<{ id: number }>(sql`
    SELECT id_app AS id FROM documenti WHERE ${condition} AND id_mrv IS NOT NULL AND id_app IN (SELECT id_doc_testa FROM documenti_all WHERE inviato = 'N') ORDER BY id_app`);
  const refused: FailedUpload[] = [];
  for (const { id } of documents) refused.push(...await idO_uploadAllegatoDocumento(db, id));
  return refused;
}

/** Sends the signed PDFs that wait in a company. Those of a document with unsent changes go with it, but one that is in the ERP is never sent again. */
export async function sendWaitingPdfs(db: Sql, company: number): Promise<string[]> {
  const documents = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_ditta = ${company} AND stato_all = 'S' AND NOT ${isDocumentEdited} ORDER BY id_app`);
  const refused: string[] = [];
  for (const document of documents) refused.push(await sendSignedPdfs(db, document));
  return refused.filter(Boolean);
}
