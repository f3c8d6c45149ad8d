// Stores a document that the server has sent.
import { isDocumentEdited } from '#core/company/unsent.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { deleteFiles } from '#database/delete-files.ts';
import { insert, insertOne, update, type NewRow } from '#database/insert.ts';
import type { DocumentiRow, DocumentiRRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import type { DocumentType } from '../configuration.ts';
import { deleteRows } from '../rows/store.ts';
import { copyFolders, documentFolder, naming, placeOf, type CopiedFile } from './folders.ts';
import { removeNotes, writeNotes } from './notes.ts';
import { headerOf, rowOf, sizesOf, type DocumentRecord, type RowRecord } from './record.ts';

interface Options {
  /** The types of the document's company. */
  readonly types: readonly DocumentType[];
  /** The local id of the order that the server answers with this copy. The copy then replaces it in any case. */
  readonly answers?: number;
}

type Local = DocumentiRow & { readonly isEdited: number };

/**
 * Stores a document from the server. The local one keeps its id, and with it mails, attachments and links to cases. It stays as it is if it has unsent changes
 * or is newer. Returns the local id of what was stored.
 */
export async function storeServerCopy(db: Sql, record: DocumentRecord, options: Options): Promise<number | undefined> {
  if (!record.id_mrv && !record.id_doc_erp) return undefined;
  const copied = await copyFiles(await changeOf(db, record, options));
  const id = await db.transaction(async (db) => {
    const change = await changeOf(db, record, options);
    if (!change || !change.local && await recognise(db, record)) return undefined;
    const { local, header } = change;
    const id = local?.id_app ?? await insertOne(db, 'documenti', header);
    if (local) await update(db, 'documenti', header, sql`id_app = ${id}`);
    await storeRows(db, id, change);
    if (copied.length > 0) await leaveOldFiles(db, id, copied);
    return id;
  });
  if (id !== undefined) await (record.righe_note?.length ? writeNotes(id, record.righe_note) : removeNotes(id));
  return id;
}

interface Change {
  /** The local document. Without it the copy is a new one. */
  readonly local: Local | undefined;
  readonly header: NewRow<'documenti'>;
  readonly rows: readonly RowRecord[];
  /** Whether the copy was changed at the same time as the local document, so that the user has seen what it says. */
  readonly isSameVersion: boolean;
}

/** Compares a copy with the local document. The result is undefined if this stays as it is. */
async function changeOf(db: Sql, record: DocumentRecord, { types, answers }: Options): Promise<Change | undefined> {
  const local = await find(db, record, answers);
  const age = (record.whenlog ?? 0) - (local?.whenlog ?? 0);
  if (local && answers === undefined && (local.isEdited || age < 0)) return undefined;
  const sent = { ...headerOf(record, types.find(({ cod }) => cod === record.cod_doc)), id_mrv: record.id_mrv || null, id_doc_erp: record.id_doc_erp ?? '' };
  const kept = local ? (['id_mrv', ...naming] as const).filter((column) => !sent[column]).map((column) => [column, local[column]]) : [];
  return { local, header: { ...sent, ...Object.fromEntries(kept) }, rows: record.righe ?? [], isSameVersion: answers === undefined && age === 0 };
}

async function find(db: Sql, { id_mrv, id_doc_erp, id_ditta }: DocumentRecord, answers?: number): Promise<Local | undefined> {
  const first = async (condition: Query): Promise<Local | undefined> =>
    (await db.select<Local>(sql`SELECT *, ${isDocumentEdited} AS isEdited FROM documenti WHERE ${condition} ORDER BY id_app LIMIT 1`))[0];
  if (answers !== undefined) return first(sql`id_app = ${answers}`);
  const ofCompany = sql`id_ditta = ${id_ditta ?? null}`;
  return (id_mrv ? await first(sql`${ofCompany} AND id_mrv = ${id_mrv}`) : undefined)
    ?? (id_doc_erp ? await first(sql`${ofCompany} AND id_doc_erp = ${id_doc_erp}`) : undefined);
}

/** Finds an order of this device that the server has, although its answer was lost. The order gets the server's id. Its changes are still to be sent. */
async function recognise(db: Sql, { id_mrv, id_ditta, id_sogg, id_prosp, cod_doc, id_ese_stag, nr_doc_web, id_mob_crea }: DocumentRecord): Promise<boolean> {
  if (!id_mob_crea || String(id_mob_crea) !== deviceNumber.value) return false;
  const changed = await db.run(sql`
    UPDATE documenti SET id_mrv = ${id_mrv || null} WHERE id_mrv IS NULL AND ifnull(id_doc_erp, '') = '' AND id_ditta = ${id_ditta ?? null}
      AND (id_sogg = ${id_sogg || null} OR id_prosp = ${id_prosp || null})
      AND cod_doc = ${cod_doc ?? null} AND id_ese_stag = ${id_ese_stag ?? null} AND nr_doc_web = ${nr_doc_web ?? null}`);
  return changed > 0;
}

/** Copies the files of a document if it gets other folders. The old ones stay until the change is stored, so that the files are always where the database says. */
async function copyFiles(change: Change | undefined): Promise<readonly CopiedFile[]> {
  if (!change?.local) return [];
  const { local, header } = change;
  if (naming.every((column) => String(header[column]) === String(local[column]))) return [];
  const [from, to] = [await documentFolder(local), await documentFolder({ ...local, ...header } as DocumentiRow)];
  return from.prints === to.prints ? [] : copyFolders(from, to);
}

/** The attachments are now where their files were copied to. */
async function leaveOldFiles(db: Sql, document: number, copied: readonly CopiedFile[]): Promise<void> {
  const attachments = await db.select<{ id: number; path: string }>(sql`SELECT id_documento_all_app AS id, path FROM documenti_all WHERE id_doc_testa = ${document} AND path <> ''`);
  const moved = attachments.flatMap(({ id, path }) => copied.filter(({ from }) => from === placeOf(path)).map(({ to }) => [to, id]));
  await db.runMany('UPDATE documenti_all SET path = ? WHERE id_documento_all_app = ?', moved);
  await deleteFiles(db, copied.map(({ from }) => `documents/${from}` as const));
}

/**
 * Replaces the rows of a document. In a copy of the same version they keep their local ids, because one of them may be open in its editor. The rows of an ERP
 * document are not always sent: such a copy may come without them, or be the first that has them.
 */
async function storeRows(db: Sql, document: number, { local, header, rows: sent, isSameVersion }: Change): Promise<void> {
  if (isSameVersion && sent.length === 0) return;
  const rows = sent.map((row) => rowOf(row, document, header.id_mrv ?? null));
  const before = local ? await db.select<DocumentiRRow>(sql`SELECT * FROM documenti_r WHERE id_testa_app = ${document} ORDER BY id_rigo_app`) : [];
  const areSame = isSameVersion && before.length === rows.length && before.every(({ id_articolo }, i) => id_articolo === rows[i]!.id_articolo);
  if (before.length > 0) await deleteRows(db, before.map(({ id_rigo_app }) => id_rigo_app));
  await insert(db, 'documenti_r', areSame ? rows.map((row, i) => ({ ...before[i], ...row })) : rows);
  if (!sent.some(({ taglie }) => taglie?.length)) return;
  const ids = await db.select<{ id: number }>(sql`SELECT id_rigo_app AS id FROM documenti_r WHERE id_testa_app = ${document} ORDER BY id_rigo_app`);
  await insert(db, 'documenti_r_tg', sent.flatMap((row, i) => sizesOf(row, ids[i]!.id)));
}
