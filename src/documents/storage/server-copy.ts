// Stores a document that the server has sent.
import { isDocumentEdited } from '#core/company/unsent.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne, update, type NewRow } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import type { DocumentType } from '../configuration.ts';
import { copyFolders, documentFolder, naming, removeFolders, type DocumentFolders } from './folders.ts';
import { removeNotes, writeNotes } from './notes.ts';
import { headerOf, rowOf, sizesOf, type DocumentRecord } from './record.ts';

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
export async function storeServerCopy(db: Sql, record: DocumentRecord, { types, answers }: Options): Promise<number | undefined> {
  if (!record.id_mrv && !record.id_doc_erp) return undefined;
  const type = types.find(({ cod }) => cod === record.cod_doc);
  const stored = await db.transaction(async (db) => {
    const local = await find(db, record, answers);
    if (!local && await recognise(db, record)) return undefined;
    if (local && answers === undefined && (local.isEdited || (local.whenlog ?? 0) > Number(record.whenlog ?? 0))) return undefined;
    const header = { ...headerOf(record, type), id_mrv: record.id_mrv || (local?.id_mrv ?? null), id_doc_erp: record.id_doc_erp || (local?.id_doc_erp ?? '') };
    const { id, left } = local ? await replace(db, local, header) : { id: await insertOne(db, 'documenti', header), left: undefined };
    await addRows(db, id, record, header.id_mrv);
    return { id, left };
  });
  if (!stored) return undefined;
  await (record.righe_note?.length ? writeNotes(stored.id, record.righe_note) : removeNotes(stored.id));
  if (stored.left) await removeFolders(stored.left);
  return stored.id;
}

async function find(db: Sql, { id_mrv, id_doc_erp, id_ditta }: DocumentRecord, answers?: number): Promise<Local | undefined> {
  const first = async (condition: Query): Promise<Local | undefined> =>
    (await db.select<Local>(sql`SELECT *, ${isDocumentEdited} AS isEdited FROM documenti WHERE ${condition} ORDER BY id_app LIMIT 1`))[0];
  if (answers !== undefined) return first(sql`id_app = ${answers}`);
  return (id_mrv ? await first(sql`id_mrv = ${id_mrv}`) : undefined)
    ?? (id_doc_erp ? await first(sql`id_doc_erp = ${id_doc_erp} AND id_ditta = ${id_ditta ?? null}`) : undefined);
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

/** Replaces the header, and deletes the rows. `left` are the folders that the document no longer has. */
async function replace(db: Sql, local: Local, sent: NewRow<'documenti'>): Promise<{ id: number; left: DocumentFolders | undefined }> {
  const id = local.id_app;
  const header = { ...sent, ...Object.fromEntries(naming.filter((column) => !sent[column]).map((column) => [column, local[column]])) };
  const left = naming.some((column) => String(header[column]) !== String(local[column])) ? await rename(db, local, { ...local, ...header } as DocumentiRow) : undefined;
  await update(db, 'documenti', header, sql`id_app = ${id}`);
  await db.run(sql`DELETE FROM documenti_r_tg WHERE id_rigo_app IN (SELECT id_rigo_app FROM documenti_r WHERE id_testa_app = ${id})`);
  await db.run(sql`DELETE FROM documenti_r WHERE id_testa_app = ${id}`);
  return { id, left };
}

/** Copies the files of a document to its new folders. The old ones can be removed after the commit, so that the files are always where the database says. */
async function rename(db: Sql, before: DocumentiRow, after: DocumentiRow): Promise<DocumentFolders | undefined> {
  const [from, to] = [await documentFolder(before), await documentFolder(after)];
  if (from.prints === to.prints) return undefined;
  await copyFolders(from, to);
  await db.run(sql`
    UPDATE documenti_all SET path = ${to.waiting} || substr(path, ${from.waiting.length + 1})
    WHERE id_doc_testa = ${before.id_app} AND substr(path, 1, ${from.waiting.length + 1}) = ${`${from.waiting}/`}`);
  return from;
}

async function addRows(db: Sql, document: number, { righe }: DocumentRecord, id_mrv: number | null): Promise<void> {
  if (!righe?.length) return;
  await insert(db, 'documenti_r', righe.map((row) => rowOf(row, document, id_mrv)));
  if (!righe.some(({ taglie }) => taglie?.length)) return;
  const ids = await db.select<{ id: number }>(sql`SELECT id_rigo_app AS id FROM documenti_r WHERE id_testa_app = ${document} ORDER BY id_rigo_app`);
  const sizes = righe.flatMap((row, i) => sizesOf(row, ids[i]!.id));
  await insert(db, 'documenti_r_tg', sizes);
}
