// Stores a document that the server has sent.
import type { Sql } from '#database/database.ts';
import { deleteFiles } from '#database/delete-files.ts';
import { insert, insertOne, update, type NewRow } from '#database/insert.ts';
import type { DocumentiRow, DocumentiRRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import type { DocumentType } from '../configuration.ts';
import { deleteRows } from '../rows/store.ts';
import { isInErp } from '../rules/document.ts';
import { editedOrders, serverHad } from './beside.ts';
import { copyFolders, documentFolder, naming, placeOf, type CopiedFile } from './folders.ts';
import { passIds } from './ids.ts';
import { removeNotes, writeNotes } from './notes.ts';
import { headerOf, rowOf, sizesOf, type DocumentRecord, type RowRecord } from './record.ts';
import { attemptAsIs, isUnchanged, triedOrders } from './unanswered.ts';

type Read = Parameters<typeof isUnchanged>[0];

interface Options {
  /** The types of the document's company. */
  readonly types: readonly DocumentType[];
  /** The order that this copy replaces in any case, unless it has been changed or deleted since it was read. */
  readonly replaces?: Read;
}

/**
 * Stores a document from the server. The local one keeps its id, and with it mails, attachments and links to cases. It stays as it is if its content has unsent
 * changes or is newer, but takes the ids that it doesn't have yet. Returns the local id of a document that has changed.
 */
export async function storeServerCopy(db: Sql, record: DocumentRecord, options: Options): Promise<number | undefined> {
  if (!record.id_mrv && !record.id_doc_erp) return undefined;
  const copied = await copyFiles(await changeOf(db, record, options));
  const { id, stays, keepsNotes } = await db.transaction(async (db) => {
    const change = await changeOf(db, record, options);
    const { local, stays, newerBy, header, edits } = change;
    if (!local && options.replaces) return { id: undefined, stays };
    const hasNewIds = local && await takeIds(db, local, header);
    if (stays) {
      // If the office has corrected what the customer has signed, it has to be sent again as it was signed. Without the time of the last copy nobody can tell.
      const isToSend = newerBy > 0 && await update(db, 'documenti', { modificato_sn: 'S' }, sql`id_app = ${local!.id_app} AND modificato_sn IS NOT 'S' AND whenlog > 0`);
      return { id: hasNewIds || isToSend ? local!.id_app : undefined, stays };
    }
    const id = local?.id_app ?? await add(db, header);
    if (local) await update(db, 'documenti', header, sql`id_app = ${id}`);
    await storeRows(db, id, change);
    if (copied.length > 0) await leaveOldFiles(db, id, copied);
    const { whenlog = null } = record;
    if ('modificato_sn' in edits) await editedOrders.set(db, { ...local!, whenlog }, { ...edits, whenlog });
    return { id, stays, keepsNotes: 'note' in edits };
  });
  if (id === undefined || stays) return id;
  triedOrders.forget([id]);
  if (!keepsNotes) await (record.righe_note?.length ? writeNotes(id, record.righe_note) : removeNotes(id));
  return id;
}

/** Adds a document. If it was on the device before, its unsent mails are still there. */
async function add(db: Sql, header: NewRow<'documenti'>): Promise<number> {
  const { id_ditta = null, id_mrv = null, id_doc_erp } = header;
  const id = await insertOne(db, 'documenti', header);
  await db.run(sql`UPDATE mail_doc SET id_doc_app = ${id} WHERE id_az_mrv = ${id_ditta} AND (id_doc_mrv = ${id_mrv} OR id_doc_erp = ${id_doc_erp || null})`);
  return id;
}

interface Change {
  /** The local document. Without it the copy is a new one. */
  readonly local: DocumentiRow | undefined;
  /** Whether the local document keeps its content. */
  readonly stays: boolean;
  /** What the server had in the columns that the user has changed beside the content. They stay changed. */
  readonly edits: Partial<DocumentiRow>;
  readonly header: NewRow<'documenti'>;
  readonly rows: readonly RowRecord[];
  /** By how many milliseconds the copy is newer than what the device has had from the server. With 0 the user has seen what it says. */
  readonly newerBy: number;
}

/** Compares a copy with the local document. */
async function changeOf(db: Sql, record: DocumentRecord, { types, replaces }: Options): Promise<Change> {
  const local = await find(db, record, replaces);
  const sent = { ...headerOf(record, types.find(({ cod }) => cod === record.cod_doc)), id_mrv: record.id_mrv || null, id_doc_erp: record.id_doc_erp ?? '' };
  const had = !local || replaces || isInErp(sent) ? {} : serverHad(local);
  const { whenlog = local?.whenlog, ...edits } = had ?? {};
  const newerBy = replaces ? Infinity : (record.whenlog ?? 0) - (whenlog ?? 0);
  const isEdited = local?.modificato_sn === 'S';
  const isNewerHere = !had || newerBy < 0 || (isEdited && newerBy === 0); // a copy with the same time can't have what was sent since
  const stays = local !== undefined && !replaces && (isInErp(sent) ? hasLateChanges(local) || (isInErp(local) && newerBy < 0) : isNewerHere);
  const missing = (['id_mrv', ...naming] as const).filter((column) => !sent[column]);
  const kept = local ? [...missing, ...Object.keys(edits) as (keyof DocumentiRow)[]].map((column) => [column, local[column]]) : [];
  const isAnswer = isEdited && !('modificato_sn' in edits); // nothing is left to be sent
  const header = { ...sent, ...Object.fromEntries(kept), ...isAnswer && { err_trasf_mrv: 'N' } };
  return { local, stays, edits, header, rows: record.righe ?? [], newerBy };
}

/** Whether the user has changed an order too late for the ERP. Nobody knows this of a change without an answer. A new order is there as it was sent. */
function hasLateChanges(order: DocumentiRow): boolean {
  const attempt = attemptAsIs(order);
  return order.modificato_sn === 'S' && !(attempt && attempt.before === undefined);
}

const reachesErp = (local: DocumentiRow, { id_doc_erp = '' }: NewRow<'documenti'>): boolean => !isInErp(local) && isInErp({ id_doc_erp });

/** Gives an order the ids that it does not have yet, if there are any. Once it is in the ERP, it is never sent again. */
async function takeIds(db: Sql, local: DocumentiRow, header: NewRow<'documenti'>): Promise<boolean> {
  const { id_mrv = null, id_doc_erp = '', nr_doc_erp } = header;
  if (id_mrv === local.id_mrv && id_doc_erp === local.id_doc_erp) return false;
  await update(db, 'documenti', { id_mrv, id_doc_erp, ...reachesErp(local, header) && { tentato_invio: 'N' } }, sql`id_app = ${local.id_app}`);
  await passIds(db, { ...local, id_mrv, id_doc_erp }, nr_doc_erp);
  return true;
}

/**
 * Finds the local copy of a document by its id on the server or in the ERP. An order is also known by its company, type, season and number, and the device that
 * has written it: its answer may be lost, or the office may have taken it to the ERP.
 */
async function find(db: Sql, record: DocumentRecord, replaces?: Read): Promise<DocumentiRow | undefined> {
  const { id_mrv, id_doc_erp, id_ditta, cod_doc, id_ese_stag, nr_doc_web, id_mob_crea } = record;
  const first = async (condition: Query): Promise<DocumentiRow | undefined> =>
    (await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE ${condition} ORDER BY id_app LIMIT 1`))[0];
  if (replaces) return first(isUnchanged(replaces));
  const ofCompany = sql`id_ditta = ${id_ditta ?? null}`;
  return (id_mrv ? await first(sql`${ofCompany} AND id_mrv = ${id_mrv}`) : undefined)
    ?? (id_doc_erp ? await first(sql`${ofCompany} AND id_doc_erp = ${id_doc_erp}`) : undefined)
    ?? (nr_doc_web && id_mob_crea ? await first(sql`
      ${ofCompany} AND cod_doc = ${cod_doc ?? null} AND id_ese_stag = ${id_ese_stag ?? null} AND nr_doc_web = ${nr_doc_web} AND id_mob_crea = ${id_mob_crea}
        AND trim(ifnull(id_doc_erp, '')) = '' ${id_mrv ? sql`AND id_mrv IS NULL` : sql``}`) : undefined);
}

/** Copies the files of a document if it gets other folders. The old ones stay until the change is stored, so that the files are always where the database says. */
async function copyFiles({ local, stays, header }: Change): Promise<readonly CopiedFile[]> {
  if (!local || stays || naming.every((column) => String(header[column]) === String(local[column]))) return [];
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
async function storeRows(db: Sql, document: number, { local, header, rows: sent, newerBy }: Change): Promise<void> {
  const isSameVersion = newerBy === 0;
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
