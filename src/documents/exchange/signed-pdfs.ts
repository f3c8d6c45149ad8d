// Sends the signed PDFs of documents.
import { savedIn, type SavedFile } from '#attachments/save-files.ts';
import { all_checkAnnotazioni, asideOf } from '#attachments/signature/edits.ts';
import { all_caricaAllegatoFirmatoDocumento } from '#attachments/upload.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { seasonsOf } from '../configuration.ts';
import { documentFolder } from '../storage/folders.ts';

/**
 * Sends the signed PDFs of a document that the server has. Those that it has taken are not sent again if another one fails. Returns why some are missing
 * there, or an empty text.
 */
export async function sendSignedPdfs(db: Sql, document: DocumentiRow): Promise<string> {
  const { id_app, id_mrv, id_tipo_all, stato_all } = document;
  if (!id_mrv || !id_tipo_all || stato_all !== 'S') return '';
  const failed = (reason: string): string => `${text('mob.Doc_InvioAllegatiFallito')} - ${reason}`;
  try {
    const { prints } = await documentFolder(document);
    const files = await savedIn(prints);
    if (files.length === 0 && !await isSeasonKnown(document)) return failed(text('mob.Doc_DatiInsufficienti')); // the folder is named after it
    if (document.tp_firma !== 'C' && !await areSigned(files)) return failed(text('mob.Doc_AllNonFirmati'));
    const missing = await sendFiles(db, document, asideOf(`${prints}/sent.json`), files);
    if (missing.length > 0) return missing.map(failed).join('<br>');
    await update(db, 'documenti', { stato_all: 'I' }, sql`id_app = ${id_app}`);
    return '';
  } catch (error) {
    return failed((error as Error).message);
  }
}

const isSeasonKnown = async ({ id_ditta, id_ese_stag }: DocumentiRow): Promise<boolean> =>
  !id_ese_stag || (await seasonsOf(id_ditta!)).some(({ ide }) => ide === id_ese_stag);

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
