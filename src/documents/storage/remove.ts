// Deletes documents with everything that belongs to them.
import { unsent } from '#core/company/unsent.ts';
import { returnNumber } from '#core/counters.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { deleteFiles, type StoredFile } from '#database/delete-files.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { typesOf } from '../configuration.ts';
import { numberedBy } from '../numbering.ts';
import { errorsOf } from './errors.ts';
import { documentFolder } from './folders.ts';
import { linksOfAll } from './links.ts';
import { notesOf } from './notes.ts';
import { isUnanswered } from './unanswered.ts';

/**
 * Why documents are deleted. "user": the user doesn't want them any more. "gone": the server has deleted them. "unlisted": they are too old for the device, or
 * a complete list doesn't name them; the cases still show them, and open them on the server.
 */
type Reason = 'user' | 'gone' | 'unlisted';

/** Deletes the documents for which a condition is true. Those with unsent work stay unless the user deletes them, and so do unsent mails. */
export const deleteDocuments = (db: Sql, condition: Query, reason: Reason): Promise<void> => db.transaction(async (db) => {
  const documents = await db.select<DocumentiRow>(sql`
    SELECT * FROM documenti WHERE ${condition} ${reason === 'user' ? sql`` : sql`AND NOT ${unsent.documenti.is}`}`);
  await removeRows(db, oneOf(documents.map(({ id_app }) => id_app)), reason);
  await deleteFiles(db, (await Promise.all(documents.map(filesOf))).flat());
});

/** Deletes a document for the user. If it is the last one that was written here, the next one gets its number, unless the server may have it. */
export async function idO_cancellaDoc(db: Sql, id: number): Promise<void> {
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  if (!document) return db.transaction((db) => removeRows(db, sql`(${id})`, 'user')); // a download has deleted it, but not its unsent mails
  await deleteDocuments(db, sql`id_app = ${id}`, 'user'); // first: the next document with this number would find the files of this one
  if (!isUnanswered(document) && String(document.id_mob_crea) === deviceNumber.value) await giveNumberBack(db, document);
}

async function giveNumberBack(db: Sql, { id_ditta, cod_doc, id_ese_stag, nr_doc_web, id_mob_crea }: DocumentiRow): Promise<void> {
  const code = (await typesOf(id_ditta!)).find(({ cod }) => cod === cod_doc)?.cod_num;
  if (!code || !nr_doc_web) return;
  const [other] = await db.select(sql`
    SELECT 1 FROM documenti WHERE ${await numberedBy(id_ditta!, code)} AND id_ese_stag = ${id_ese_stag} AND nr_doc_web = ${nr_doc_web}
      AND id_mob_crea = ${id_mob_crea} LIMIT 1`);
  if (!other) await returnNumber(db, { company: id_ditta!, code, season: id_ese_stag ?? '' }, nr_doc_web);
}

async function removeRows(db: Sql, documents: Query, reason: Reason): Promise<void> {
  const mails = sql`mail_doc WHERE id_doc_app IN ${documents} ${reason === 'user' ? sql`` : sql`AND esito_invio = 'OK'`}`;
  await db.run(sql`
    UPDATE mail_doc SET (id_doc_mrv, id_doc_erp) = (SELECT id_mrv, nullif(id_doc_erp, '') FROM documenti WHERE id_app = id_doc_app)
    WHERE id_doc_app IN ${documents}`); // by these ids, those that stay are found when the document comes back
  for (const rows of [
    sql`indirizzi_mail_doc WHERE id_mail_doc IN (SELECT id_mail_doc FROM ${mails})`,
    mails,
    sql`pratiche_doc WHERE ${reason === 'unlisted' ? sql`id_doc_app IN ${documents} AND id_doc_mrv IS NULL AND id_doc_erp IS NULL` : linksOfAll(documents)}`,
    sql`documenti_all WHERE id_doc_testa IN ${documents}`,
    sql`documenti_r_tg WHERE id_rigo_app IN (SELECT id_rigo_app FROM documenti_r WHERE id_testa_app IN ${documents})`,
    sql`documenti_r WHERE id_testa_app IN ${documents}`,
    sql`documenti WHERE id_app IN ${documents}`,
  ]) await db.run(sql`DELETE FROM ${rows}`);
}

async function filesOf(document: DocumentiRow): Promise<StoredFile[]> {
  const { prints, waiting } = await documentFolder(document);
  return [...[notesOf(document.id_app), ...errorsOf(document.id_app)].map((path) => `data/${path}` as const), `documents/${prints}`, `documents/${waiting}`];
}
