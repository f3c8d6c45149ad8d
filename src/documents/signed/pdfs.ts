// The PDFs of a document that its customer signs.
import { isCopyOf } from '#attachments/rules/limits.ts';
import { all_salvaAllegati, replaceFolder, savedIn, type SavedFile, type SignedFileEntry } from '#attachments/save-files.ts';
import { all_checkAnnotazioni } from '#attachments/signature/edits.ts';
import { all_filtraArrayTipiAllegato, pdfTypes } from '#attachments/types.ts';
import { Failure, step, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { takeSigned } from '#device/pdf.ts';
import { pickFile } from '#device/pick-file.ts';
import type { DocumentHeader, Order } from '../header.ts';
import { savePrint } from '../print/print.ts';
import { isSignedOnDevice } from '../rules/features.ts';
import { documentFolder } from '../storage/folders.ts';
import { all_generaPdfDocumentiOnline, type PdfType } from './server-prints.ts';

async function folderOf(db: Sql, { id_app }: DocumentHeader): Promise<string> {
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id_app}`);
  return (await documentFolder(document!)).prints;
}

/** Stores in a document how far its PDFs are, or what type they have. */
export async function storeInDocument(db: Sql, order: Order, change: Partial<Pick<DocumentHeader, 'stato_all' | 'id_tipo_all'>>): Promise<void> {
  await update(db, 'documenti', change, sql`id_app = ${order.value.id_app}`);
  order.value = { ...order.value, ...change };
}

/** Whether signed PDFs are kept as they are. Otherwise they are made anew whenever the user wants to sign. */
export const areKept = ({ stato_all }: Pick<DocumentHeader, 'stato_all'>): boolean => stato_all === 'S' || stato_all === 'I';

/** Whether the customer signs on the device. A PDF of the server has places for his signatures only if `NFIRE` names some. */
const isDrawn = ({ TPFIR, appdf, NFIRE }: DocumentHeader): boolean => isSignedOnDevice(TPFIR) && Boolean(appdf || NFIRE);

/**
 * Makes the PDFs anew, and returns the types of attachments that they can become. Until all of them are there, the old ones stay. If a download has changed the document
 * while the customer was signing, he has not signed what it says now.
 */
export async function renewPdfs(db: Sql, order: Order): Promise<readonly PdfType[]> {
  const lastChange = async () => (await db.select<Pick<DocumentiRow, 'whenlog'>>(sql`SELECT whenlog FROM documenti WHERE id_app = ${order.value.id_app}`))[0]?.whenlog;
  const before = await lastChange();
  const types = await (order.value.appdf ? generaDocPdf(db, order) : all_scaricaPDFDocumenti(db, order));
  if (await lastChange() === before) return types;
  await storeInDocument(db, order, { stato_all: 'N' });
  throw new Failure(text('mob.Doc_ChangedMeanwhile'));
}

async function generaDocPdf(db: Sql, order: Order): Promise<readonly PdfType[]> {
  const make = (beside: string): Promise<string> => savePrint(db, order.value, beside).catch(worded((reason) => `${reason} (DF0)`));
  await replace(db, order, { make, areSigned: isSignedOnDevice(order.value.TPFIR) });
  return pdfTypes(order.value);
}

async function all_scaricaPDFDocumenti(db: Sql, order: Order): Promise<readonly PdfType[]> {
  const { id_mrv, id_ditta, cod_doc, nr_doc_web, cod_ese_stag } = order.value;
  if (!id_mrv) throw new Failure(text('mob.Doc_NoDocRilevato'));
  const { paths, types, signatures } = await all_generaPdfDocumentiOnline(db, id_ditta, { id_testa: id_mrv });
  const make = (beside: string): Promise<unknown> => all_salvaAllegati(paths, beside, [cod_doc, nr_doc_web, cod_ese_stag].join('_'))
    .catch(worded((reason) => `${text('mob.Doc_impScaricareDoc')} (${reason})`));
  await replace(db, order, { make, areSigned: Boolean(signatures[id_mrv]) });
  return all_filtraArrayTipiAllegato(types, { codDoc: cod_doc, extensions: ['pdf'] }).filter(({ sn_upload }) => sn_upload === 'S');
}

interface NewPdfs {
  /** Writes them into a folder. */
  make(beside: string): Promise<unknown>;
  readonly areSigned: boolean;
}

/** While the PDFs are replaced, the document doesn't count as signed: the app may be killed. */
async function replace(db: Sql, order: Order, { make, areSigned }: NewPdfs): Promise<void> {
  const store = (stato_all: 'N' | 'S'): Promise<void> => step('DF0-2', storeInDocument(db, order, { stato_all }), 'mob.G_ImpossibileGenerarePDF');
  await replaceFolder(await folderOf(db, order.value), async (beside) => {
    await make(beside);
    await store('N');
  });
  if (areSigned) await store('S');
}

/** The PDFs on the device. Those that the user has made invalid don't count. */
export const listPdfs = async (db: Sql, header: DocumentHeader): Promise<SavedFile[]> => (header.stato_all ? savedIn(await folderOf(db, header)) : []);

const editsIn = (files: readonly SavedFile[]): Promise<Record<string, boolean>> => all_checkAnnotazioni(files.map(({ path }) => path))
  .catch(worded((reason) => `${text('mob.Doc_verifFirmeFallita')} ( ${reason} )`));

/** Finds out which PDFs are signed. The document is signed once all of them are, and stays so. */
export async function checkDocFirmati(db: Sql, order: Order, files: readonly SavedFile[]): Promise<SignedFileEntry[]> {
  const isSigned = areKept(order.value);
  if (isDrawn(order.value)) return files.map((file) => ({ ...file, firmato: isSigned }));
  const edited = await editsIn(files);
  const entries = files.map((file) => ({ ...file, firmato: edited[file.path]! }));
  if (!isSigned && entries.length > 0 && entries.every(({ firmato }) => firmato)) {
    await storeInDocument(db, order, { stato_all: 'S' }).catch(worded((reason) => `${text('mob.Doc_erroreSalvAllegato')} (Errore: ${reason})`));
  }
  return entries;
}

/** Whether a signature would be lost if the PDFs were made anew. It may be so if this can't be told. */
export const hasSignatures = async (db: Sql, header: DocumentHeader): Promise<boolean> =>
  Object.values(await editsIn(await listPdfs(db, header)).catch(() => [true])).includes(true);

/** Replaces a PDF by the signed copy that the user chooses. Its name says which one it is of. A failure says what they are. */
export async function takeBackPdf(files: readonly SavedFile[], what: string): Promise<void> {
  const copy = await pickFile('application/pdf');
  if (!copy) return;
  const [original] = files.filter(({ name }) => isCopyOf(name, copy.name)).toSorted((a, b) => b.name.length - a.name.length); // "ORD_15_1" also begins with "ORD_15"
  if (!original) throw new Failure(`${text('mob.Doc_noFileCorrispon')} ${what}`);
  if (!await takeSigned(original.path, copy)) throw new Failure(`${text('mob.Doc_erroreCaricaAllegato')} (2 - Errore: ${copy.name})`);
}
