// The attachments of documents. They are on the device until the server has the document.
import { isContentAt } from '#attachments/arrived.ts';
import type { AttachmentListEntry } from '#attachments/owner.ts';
import { fileName } from '#attachments/rules/limits.ts';
import { attachmentList } from '#attachments/rules/listed.ts';
import { all_getTipiAllPerArea } from '#attachments/types.ts';
import { all_caricaAllegatoDocumento, all_eliminaAllegatoGenerico, type FailedUpload } from '#attachments/upload.ts';
import { Failure } from '#base/failure.ts';
import { asNumber, asText, jsonOf, listOf, needed, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { ownQueues } from '#base/turns.ts';
import { isUser } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { concernsOnlyThis, passOver } from '#core/server/refusal.ts';
import { triedRows } from '#core/server/tried-rows.ts';
import { readSent } from '#core/server/unreadable.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { deleteFiles } from '#database/delete-files.ts';
import { insert, update } from '#database/insert.ts';
import type { DocumentiAllRow, DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { documentFolder, placeOf } from './storage/folders.ts';

/** An attachment with the name of its type. */
export interface DocumentAttachment extends DocumentiAllRow { readonly desc_tp: string | null }

/** A file that the user adds, or that replaces an attachment. */
export interface NewAttachment extends Pick<DocumentiAllRow, 'id_tipo_allegato' | 'descrizione' | 'mime_type'> {
  readonly nome: string;
  readonly content: Blob;
  /** The attachment that it replaces. */
  readonly id_documento_all_app?: number;
}

async function documentWith(db: Sql, id: number): Promise<DocumentiRow> {
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  if (!document) throw new Failure('DOC_NOT_FOUND');
  return document;
}

/** The attachments of a document by their types, as they were known last. */
export const storedAttachments = async (db: Sql, document: number): Promise<DocumentAttachment[]> => (await db.select<DocumentAttachment>(sql`
  SELECT a.*, t.descrizione AS desc_tp FROM documenti_all a LEFT JOIN allegato_tipo t ON t.id_tipo_allegato = a.id_tipo_allegato AND area_allegato = 'DOCUM'
  WHERE id_doc_testa = ${document} ORDER BY t.descrizione, id_documento_all_app`)).map(placed);

/** The same after those that the server knows were asked for. If it does not answer, the user is told. */
export async function idO_getAllegatiDocumento(db: Sql, document: number): Promise<DocumentAttachment[]> {
  const { id_mrv, id_ditta } = await documentWith(db, document);
  if (id_mrv && idDev_checkNetwork()) {
    await refresh(db, { document, id_mrv, company: id_ditta! }).catch((error: Error) => idS_mostraMessaggio(`${text('mob.G_ImpossibileCaricareDati')} (${error.message})`, 8000));
  }
  return storedAttachments(db, document);
}

const placed = <T extends DocumentiAllRow>(row: T): T => ({ ...row, path: row.path && placeOf(row.path) });

/** A text like "12 kB", although the column is one of numbers. */
type Size = DocumentiAllRow['dimensione'];
const sizeOf = ({ size }: Blob): Size => `${Math.floor(size / 1000)} kB` as unknown as Size;

/** Attachments that were sent without an answer, as they were then. */
const tried = triedRows<DocumentiAllRow>('documenti_all');

const rowsOf = (db: Sql, document: number): Promise<DocumentiAllRow[]> => db.select(sql`SELECT * FROM documenti_all WHERE id_doc_testa = ${document}`);

/** Replaces the attachments that the server has by those that it lists. What is sent meanwhile stays. */
async function refresh(db: Sql, { document, id_mrv, company }: Sent): Promise<void> {
  const before = await rowsOf(db, document);
  const unanswered = before.filter(({ id_documento_all_app }) => tried.has(id_documento_all_app));
  const { risultato = [] } = await callServer(db, 'res/mobile/DocumentiApp/getAllegatiDocumento', { aziende: company, id_testa: id_mrv }, 'all_doc',
    recordOf({ risultato: attachmentList }));
  const listed = risultato.filter(({ tipo_tp }) => tipo_tp);
  const news = listed.filter(({ id_allegato }) => !before.some((row) => row.id_allegato === id_allegato));
  const copies = await copiesOf(unanswered.filter(({ id_allegato }) => !id_allegato).flatMap(({ id_documento_all_app }) => tried.attempt(id_documento_all_app) ?? []), news);
  const sent = [...before.filter(({ inviato }) => inviato === 'S'), ...copies.values()].map(({ id_documento_all_app }) => id_documento_all_app);
  await db.transaction(async (db) => {
    for (const [id_allegato, { id_documento_all_app, descrizione, whenlog }] of copies) {
      await db.run(sql`
        UPDATE documenti_all SET id_allegato = ${id_allegato}, inviato = iif(descrizione IS ${descrizione} AND whenlog IS ${whenlog}, 'S', 'N')
        WHERE id_documento_all_app = ${id_documento_all_app}`);
    }
    const now = await rowsOf(db, document);
    const older = now.filter(({ id_documento_all_app: id, inviato }) => inviato === 'S' && sent.includes(id));
    await db.run(sql`DELETE FROM documenti_all WHERE id_documento_all_app IN ${oneOf(older.map(({ id_documento_all_app }) => id_documento_all_app))}`);
    const others = listed.filter(({ id_allegato }) => !now.some((row) => row.id_allegato === id_allegato && !older.includes(row)));
    await insert(db, 'documenti_all', others.map((one) => ({
      id_documento_all_app: older.find(({ id_allegato }) => id_allegato === one.id_allegato)?.id_documento_all_app, // it stays, because the attachment may be open
      id_documento_all: one.id_documento_all, id_allegato: one.id_allegato, id_doc_testa: document, id_tipo_allegato: one.tipo_tp, nome_file: one.name, descrizione: one.desc,
      path: one.path, mime_type: one.mime_type, dimensione: one.dim_kb as unknown as Size, whenlog: Date.now(), inviato: 'S',
    })));
  });
  tried.forget(unanswered.map(({ id_documento_all_app }) => id_documento_all_app));
}

/**
 * Finds what the server has made of files that were sent without an answer, by its ids. A colleague's file can have the same name, so the content tells. If the server
 * has compressed a picture, the name of the user does.
 */
async function copiesOf(attempts: readonly DocumentiAllRow[], news: readonly AttachmentListEntry[]): Promise<ReadonlyMap<number, DocumentiAllRow>> {
  const copies = new Map<number, DocumentiAllRow>();
  const hasContent = async ({ path }: AttachmentListEntry, sent: DocumentiAllRow): Promise<boolean> => {
    const content = await documentsFolder.file(placeOf(sent.path!)).catch(() => undefined); // another file may have replaced it since
    return content !== undefined && isContentAt(path, content);
  };
  const isOwn = ({ ute_ins }: AttachmentListEntry): boolean => isUser(ute_ins ?? '');
  for (const isCopy of [hasContent, isOwn]) {
    for (const sent of attempts) {
      for (const one of news) {
        const isFree = !copies.has(one.id_allegato!) && ![...copies.values()].includes(sent);
        if (isFree && one.name === sent.nome_file && one.tipo_tp === sent.id_tipo_allegato && await isCopy(one, sent)) copies.set(one.id_allegato!, sent);
      }
    }
  }
  return copies;
}

/** Adds files to a document. The server gets them with the document. A replaced file keeps its row. */
export async function idO_inserisciAllegatoDocumento(db: Sql, document: number, files: readonly NewAttachment[]): Promise<void> {
  const { waiting } = await documentFolder(await documentWith(db, document));
  for (const file of files) {
    const path = `${waiting}/${crypto.randomUUID()}_${fileName(file.nome)}`; // two photos may have the same name
    await documentsFolder.write(path, file.content);
    await db.transaction((db) => store(db, document, { ...file, path })).catch(async (error) => {
      await documentsFolder.remove(path).catch(() => {}); // the first failure is the one to tell
      throw error;
    });
  }
}

async function store(db: Sql, document: number, file: NewAttachment & { readonly path: string }): Promise<void> {
  const { nome, content, path, id_documento_all_app, id_tipo_allegato, descrizione, mime_type } = file;
  const { id_app } = await documentWith(db, document); // a synchronisation may have deleted it while a long film was written
  const row = { nome_file: nome, descrizione, path, mime_type, dimensione: sizeOf(content), whenlog: Date.now(), inviato: 'N' };
  if (!id_documento_all_app) return insert(db, 'documenti_all', [{ id_doc_testa: id_app, id_tipo_allegato, ...row }]);
  const condition = sql`id_documento_all_app = ${id_documento_all_app}`;
  const [before] = await db.select<DocumentiAllRow>(sql`SELECT * FROM documenti_all WHERE ${condition}`);
  if (!before) throw new Failure(text('mob.G_ImpossibileSostituireAllegato'));
  await update(db, 'documenti_all', row, condition);
  if (before.inviato === 'N') await deleteFiles(db, [`documents/${placeOf(before.path!)}`]);
}

/**
 * Sends the attachments of a document that wait for it, or one of them, and returns those that were refused. Without a network, or before the server has the
 * document, they go on waiting.
 */
export async function idO_uploadAllegatoDocumento(db: Sql, document: number, only?: number): Promise<FailedUpload[]> {
  const { id_mrv, id_ditta } = await documentWith(db, document);
  if (!id_mrv) {
    await idS_mostraMessaggio(text('mob.Doc_AllSaraInviatoSucc'), 10_000, 'center');
    return [];
  }
  const refused: FailedUpload[] = [];
  let gone: Error | undefined; // without a line the others go on waiting
  const waiting = await db.select<DocumentiAllRow>(sql`SELECT * FROM documenti_all WHERE id_doc_testa = ${document} AND inviato = 'N' ORDER BY id_documento_all_app`);
  for (const row of waiting.filter(({ id_documento_all_app }) => id_documento_all_app === (only ?? id_documento_all_app)).map(placed)) {
    if (!idDev_checkNetwork()) break;
    await (gone ? Promise.reject(gone) : sendOnce(db, { document, id_mrv, company: id_ditta! }, row.id_documento_all_app)).catch((error: Error) => {
      if (!concernsOnlyThis(error)) gone = error;
      refused.push({ name: row.nome_file!, folder: documentsFolder, path: row.path!, error: `${text('mob.G_ImpossibileCaricareAllegato')} - ${error.message}` });
    });
  }
  return refused;
}

/** A document by its local id and that of the server. */
interface Sent { readonly document: number; readonly id_mrv: number; readonly company: number }

const inTurn = ownQueues();

/** Does something with an attachment as it is now, once it is not being sent. After a missing answer the server says whether it has it, if it can list attachments. */
const withAttachment = (db: Sql, of: Sent, id: number, work: (row: DocumentiAllRow) => Promise<void>): Promise<void> => inTurn(db, id, async () => {
  if (tried.has(id)) await refresh(db, of).catch(passOver);
  const [row] = await db.select<DocumentiAllRow>(sql`SELECT * FROM documenti_all WHERE id_documento_all_app = ${id}`);
  if (row) await work(placed(row));
});

/** Sends an attachment, unless it has been sent meanwhile. */
const sendOnce = (db: Sql, of: Sent, id: number): Promise<void> => withAttachment(db, of, id, async (row) => {
  if (row.inviato === 'N') await tried.sending([[id, row]], () => send(db, of, row));
});

/** Deletes an attachment with its file on the device, and on the server if it is there. */
export async function all_eliminaAllegatoDocumento(db: Sql, document: number, id: number): Promise<void> {
  const { id_mrv, id_ditta } = await documentWith(db, document);
  const company = id_ditta!;
  await withAttachment(db, { document, id_mrv: id_mrv!, company }, id, async ({ id_allegato, inviato, path }) => {
    await db.transaction(async (db) => {
      await db.run(sql`DELETE FROM documenti_all WHERE id_documento_all_app = ${id}`);
      if (inviato === 'N') await deleteFiles(db, [`documents/${path}`]);
    });
    if (id_allegato) await all_eliminaAllegatoGenerico(db, 'documents', company, id_allegato);
  });
}

/** What the server answers when it has stored a new attachment. For a replaced one it answers only "OK". */
const storedFile = jsonOf(listOf(recordOf({ id_allegato: needed(asNumber), path: asText })));

async function send(db: Sql, { id_mrv, company }: Sent, row: DocumentiAllRow): Promise<void> {
  const { id_documento_all_app, id_allegato, path, mime_type, nome_file, descrizione, id_tipo_allegato, whenlog } = row;
  const file = { company, content: await documentsFolder.file(path!), mimeType: mime_type, name: nome_file!, description: descrizione, type: id_tipo_allegato };
  const answer = await all_caricaAllegatoDocumento(db, id_mrv, file, id_allegato);
  const stored = id_allegato ? answer === 'OK' && {} : answer.startsWith('[') && readSent(storedFile, answer, 'uploadAllegatoDocumento')?.[0];
  if (!stored) throw new Failure(answer.replaceAll(String.raw`\n`, ' '));
  const sent = { id_allegato, ...stored };
  await db.transaction(async (db) => {
    await update(db, 'documenti_all', { id_allegato: sent.id_allegato }, sql`id_documento_all_app = ${id_documento_all_app}`);
    const isSame = sql`id_documento_all_app = ${id_documento_all_app} AND whenlog IS ${whenlog}`; // another file may have replaced it meanwhile
    await update(db, 'documenti_all', { inviato: 'S', ...sent }, isSame);
  });
}

/** Whether a document has an attachment of each type that it must have. What the user can't attach is not asked for. */
export async function idO_AreaAllegatiObbligatoriDoc(db: Sql, document: number): Promise<boolean> {
  const { cod_doc, id_ditta } = await documentWith(db, document);
  if (await idExt_getValoreCfgPropByCodice(db, 'ALLEDOC', id_ditta!) !== 'S') return true;
  const types = await all_getTipiAllPerArea(db, 'DOCUM', { codDoc: cod_doc ?? '', onlyUploadable: true, company: id_ditta! });
  const there = await db.select<{ type: number }>(sql`SELECT id_tipo_allegato AS type FROM documenti_all WHERE id_doc_testa = ${document}`);
  return types.every(({ id_tipo_allegato, sn_obbligatorio }) => sn_obbligatorio !== 'S' || there.some(({ type }) => type === id_tipo_allegato));
}
