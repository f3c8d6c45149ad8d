// Sends the files of documents that the server already has.
import type { FailedUpload } from '#attachments/upload.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiAllRow, DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { idO_uploadAllegatoDocumento } from '../attachments.ts';
import { shortName } from '../rules/number.ts';
import { placeOf } from '../storage/folders.ts';
import { recogniseSent, whenFree } from './recognise.ts';
import { completeSigning, isThereAsSigned, sendSignedPdfs } from './signed-pdfs.ts';

/**
 * Sends the attachments that wait in the documents for which a condition is true. Returns those that go on waiting, because they were refused or the network is
 * gone.
 */
export async function idO_inviaAllegatiDocNonSincronizzati(db: Sql, condition: Query): Promise<FailedUpload[]> {
  const waiting = (): Promise<DocumentiAllRow[]> => db.select(sql`
    SELECT * FROM documenti_all WHERE inviato = 'N' AND id_doc_testa IN (SELECT id_app FROM documenti WHERE ${condition} AND id_mrv IS NOT NULL) ORDER BY id_doc_testa`);
  const refused: FailedUpload[] = [];
  for (const id of new Set((await waiting()).map(({ id_doc_testa }) => id_doc_testa))) refused.push(...await idO_uploadAllegatoDocumento(db, id));
  if (idDev_checkNetwork()) return refused;
  return (await waiting()).map(({ nome_file, path }) => ({ name: nome_file!, folder: documentsFolder, path: placeOf(path!), error: text('mob.G_NoConnAlert') }));
}

/** Sends the signed PDFs that wait in a company, and returns why some go on waiting. */
export async function sendWaitingPdfs(db: Sql, company: number): Promise<string[]> {
  const condition = sql`id_ditta = ${company} AND ${isThereAsSigned}`;
  await completeSigning(db, condition);
  const refused: string[] = [];
  for (const document of await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE ${condition} AND stato_all = 'S' ORDER BY id_app`)) {
    const reason = await whenFree(db, document.id_app, async () => {
      await recogniseSent(db, document); // if the office has corrected it, it has to be sent again first
      return sendSignedPdfs(db, document.id_app);
    }).catch((error: Error) => error.message);
    if (reason) refused.push(`${shortName(document)}: ${reason}`);
  }
  return refused;
}
