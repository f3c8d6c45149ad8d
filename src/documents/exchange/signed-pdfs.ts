// Sends the signed PDFs of documents.
import { savedIn, type SavedFile } from '#attachments/save-files.ts';
import { all_checkAnnotazioni, asideOf } from '#attachments/signature/edits.ts';
import { all_getTipiAllPerArea, pdfTypes } from '#attachments/types.ts';
import { all_caricaAllegatoFirmatoDocumento } from '#attachments/upload.ts';
import { text } from '#base/texts.ts';
import { isDocumentEdited } from '#core/company/unsent.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { AllegatoTipoRow, DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { onlyOrChosen } from '#ui/dialogs.ts';
import { typesOf } from '../configuration.ts';
import { isSignedOnDevice } from '../rules/features.ts';
import { shortName } from '../rules/number.ts';
import { documentFolder } from '../storage/folders.ts';
import { refreshOrders } from './state.ts';

/** What the signed PDFs of a document can become on the server. */
async function typesFor(db: Sql, { id_ditta, cod_doc }: DocumentiRow): Promise<readonly AllegatoTipoRow[]> {
  const codDoc = cod_doc ?? '';
  const [types, aree_all] = await Promise.all([typesOf(id_ditta!), all_getTipiAllPerArea(db, 'DOCUM', { codDoc, onlyUploadable: true, company: id_ditta! })]);
  return pdfTypes({ aree_all, cod_doc: codDoc, appdf: types.find(({ cod }) => cod === cod_doc)?.appdf ?? '' });
}

/** Whether the user still has to say what the signed PDFs of a document become. */
export const lacksPdfType = async (db: Sql, document: DocumentiRow): Promise<boolean> =>
  document.stato_all === 'S' && !document.id_tipo_all && (await typesFor(db, document)).length > 0;

/**
 * Completes what is missing if the app was closed while documents were signed: PDFs that were signed in another app make a document signed, and the user says what
 * they become on the server.
 */
export async function completeSigning(db: Sql, condition: Query): Promise<void> {
  const documents = await db.select<DocumentiRow>(sql`
    SELECT * FROM documenti WHERE ${condition} AND (stato_all = 'N' OR (stato_all = 'S' AND ifnull(id_tipo_all, 0) = 0)) ORDER BY id_app`);
  for (const document of documents) {
    const { id_app, stato_all } = document;
    if (stato_all === 'N' && !await wereSigned(document)) continue;
    const about = `${text('mob.Doc_AreaAllegati')} - ${shortName(document)}`;
    const id_tipo_all = document.id_tipo_all || (await onlyOrChosen(about, await typesFor(db, document), ({ descrizione }) => descrizione))?.id_tipo_allegato;
    await update(db, 'documenti', { stato_all: 'S', id_tipo_all: id_tipo_all ?? null }, sql`id_app = ${id_app}`);
    await refreshOrders(db, [id_app]);
  }
}

/** Whether all PDFs of a document were signed in another app, and the document has not changed since. */
async function wereSigned(document: DocumentiRow): Promise<boolean> {
  if (isSignedOnDevice(document.tp_firma)) return false;
  const files = await savedIn((await documentFolder(document)).prints);
  return files.length > 0 && files.every(({ last_edit }) => last_edit >= (document.whenlog ?? 0)) && areSigned(files).catch(() => false);
}

/** The file that lists those that the server has. */
const sentList = (prints: string): string => asideOf(`${prints}/sent.json`);

/** Has all of them sent again. */
export const forgetSentPdfs = async (document: DocumentiRow): Promise<void> => documentsFolder.remove(sentList((await documentFolder(document)).prints));

/** The condition for documents that the server has as they are here, or that are in the ERP and never sent again. The signed PDFs of the others go with them. */
export const isThereAsSigned = sql`(id_mrv IS NOT NULL AND (NOT ${isDocumentEdited} OR trim(id_doc_erp) <> ''))`;

/**
 * Sends the signed PDFs of a document once the server has what the customer has signed. Those that it has taken are not sent again if another one fails. Returns why
 * some are missing there, or an empty text.
 */
export async function sendSignedPdfs(db: Sql, id: number): Promise<string> {
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id} AND stato_all = 'S' AND ${isThereAsSigned}`);
  if (!document) return '';
  const failed = (reason: string): string => `${text('mob.Doc_InvioAllegatiFallito')} - ${reason}`;
  if (!document.id_tipo_all) return failed(text('mob.Doc_SelezAreaAll'));
  try {
    const { prints } = await documentFolder(document);
    const files = await savedIn(prints);
    if (files.length === 0) return failed(text('mob.Doc_DatiInsufficienti'));
    if (!isSignedOnDevice(document.tp_firma) && !await areSigned(files)) return failed(text('mob.Doc_AllNonFirmati'));
    const missing = await sendFiles(db, document, sentList(prints), files);
    if (missing.length > 0) return missing.map(failed).join('<br>');
    const isSame = JSON.stringify(await savedIn(prints)) === JSON.stringify(files); // otherwise it was signed again meanwhile
    if (isSame) await update(db, 'documenti', { stato_all: 'I' }, sql`id_app = ${id} AND stato_all = 'S'`);
    return '';
  } catch (error) {
    return failed((error as Error).message);
  }
}

const areSigned = async (files: readonly SavedFile[]): Promise<boolean> => Object.values(await all_checkAnnotazioni(files.map(({ path }) => path))).every(Boolean);

/** Sends the files that are not in the list of those that the server has, and returns the names of those that it does not take. */
async function sendFiles(db: Sql, { id_mrv, id_ditta, id_tipo_all }: DocumentiRow, list: string, files: readonly SavedFile[]): Promise<string[]> {
  const sent = JSON.parse(await documentsFolder.readText(list).catch(() => '{}')) as Record<string, number>; // with their sizes, because a PDF can be signed again
  const missing: string[] = [];
  for (const { name, path, size } of files) {
    if (sent[name] === size) continue;
    const file = { company: id_ditta!, content: await documentsFolder.file(path), mimeType: 'application/pdf', name, type: id_tipo_all! };
    const answer = await all_caricaAllegatoFirmatoDocumento(db, id_mrv!, file).catch((error: Error) => error.message);
    if (answer === 'OK') await documentsFolder.write(list, JSON.stringify(Object.assign(sent, { [name]: size })));
    else missing.push(name);
  }
  return missing;
}
