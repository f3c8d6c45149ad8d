// Stores a document that the server has sent.
import type { Sql } from '#database/database.ts';
import { deleteFiles } from '#database/delete-files.ts';
import { insert, insertOne, update, type NewRow } from '#database/insert.ts';
import type { DocumentiRow, DocumentiRRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import type { DocumentType } from '../configuration.ts';
import { deleteRows } from '../rows/store.ts';
import { isInErp } from '../rules/document.ts';
import { storeTotalsAtTerms } from '../totals.ts';
import { contentOf, contentThere, isSame, priced } from './content.ts';
import { copyFolders, documentFolder, naming, placeOf, type CopiedFile } from './folders.ts';
import { passIds } from './ids.ts';
import { editedOrders, merged } from './merge.ts';
import { removeNotes, writeNotes } from './notes.ts';
import { headerOf, rowOf, sizesOf, type DocumentRecord } from './record.ts';
import { isUnchanged, triedOrders } from './unanswered.ts';

type Read = Parameters<typeof isUnchanged>[0];

interface Options {
  /** The types of the document's company. */
  readonly types: readonly DocumentType[];
  /** The order that this copy replaces in any case, unless it has been changed or deleted since it was read. */
  readonly replaces?: Read;
}

/**
 * Stores a document from the server. The local one keeps its id, and with it mails, attachments and links to cases. Returns the local id of a document that has
 * changed.
 */
export async function storeServerCopy(db: Sql, record: DocumentRecord, options: Options): Promise<number | undefined> {
  if (!record.id_mrv && !record.id_doc_erp) return undefined;
  const copied = await copyFiles(await changeOf(db, record, options));
  const { id, hasNotes } = await db.transaction(async (db) => {
    const change = await changeOf(db, record, options);
    const { local, header, there, content } = change;
    if (!local && options.replaces) return { id: undefined };
    const hasNewIds = local && await takeIds(db, local, header);
    if (!content) return { id: hasNewIds ? local!.id_app : undefined };
    const id = local?.id_app ?? await add(db, header);
    if (local) await update(db, 'documenti', header, sql`id_app = ${id}`);
    if (content.rows === there.rows) await storeRows(db, id, change);
    if (content.dt_consegna && content.dt_consegna !== there.dt_consegna) await update(db, 'documenti_r', { dt_consegna: content.dt_consegna }, sql`id_testa_app = ${id}`);
    if (change.isMixed) await storeTotalsAtTerms(db, id);
    if (copied.length > 0) await leaveOldFiles(db, id, copied);
    if (local) await editedOrders.set(db, { ...local, ...header } as DocumentiRow, header.modificato_sn === 'S' ? { whenlog: record.whenlog ?? null, content: there } : undefined);
    return { id, hasNotes: content.notes === there.notes };
  });
  if (hasNotes === undefined) return id;
  triedOrders.forget([id]);
  if (hasNotes) await (record.righe_note?.length ? writeNotes(id, record.righe_note) : removeNotes(id));
  return id;
}

/** Adds a document. If it was on the device before, its unsent mails are still there. */
async function add(db: Sql, header: NewRow<'documenti'>): Promise<number> {
  const { id_ditta = null, id_mrv = null, id_doc_erp } = header;
  const id = await insertOne(db, 'documenti', header);
  await db.run(sql`UPDATE mail_doc SET id_doc_app = ${id} WHERE id_az_mrv = ${id_ditta} AND (id_doc_mrv = ${id_mrv} OR id_doc_erp = ${id_doc_erp || null})`);
  return id;
}

type Change = Awaited<ReturnType<typeof changeOf>>;

/** Compares a copy with the local document, if there is one. Without `content` this stays as it is. If the content `isMixed`, neither side knows its totals. */
async function changeOf(db: Sql, record: DocumentRecord, { types, replaces }: Options) {
  const local = await find(db, record, replaces);
  const sent = { ...headerOf(record, types.find(({ cod }) => cod === record.cod_doc)), id_mrv: record.id_mrv || null, id_doc_erp: record.id_doc_erp ?? '' };
  const missing = (['id_mrv', ...naming] as const).filter((column) => local && !sent[column]);
  const header: NewRow<'documenti'> = { ...sent, ...Object.fromEntries(missing.map((column) => [column, local![column]])) };
  const there = contentThere(sent, record);
  const isEdited = local?.modificato_sn === 'S';
  const isSigned = local?.stato_all === 'S';
  const [time, last] = [record.whenlog ?? 0, (isEdited ? editedOrders.before(local) : local)?.whenlog ?? 0]; // of this copy, and of the last one
  const taken = { local, header, rows: record.righe ?? [], there, content: there, isMixed: false, isSameVersion: time === last && !replaces };
  const left = { ...taken, content: undefined };

  if (!local || replaces) return taken;
  if (isInErp(sent)) return hasLateChanges(local) || (isInErp(local) && time < last) ? left : taken;
  if (time < last || (isSigned && (time === last || !last))) return left; // as far as anybody knows, the office has changed nothing since
  if (!isEdited && !isSigned) return taken;

  const mine = await contentOf(db, local);
  const content = merged(local, mine, there);
  if (isSame(content, there)) return { ...taken, header: { ...header, err_trasf_mrv: 'N' } }; // nothing is left to be sent
  const { rows: _, notes, dt_consegna: __, ...entered } = content;
  const { tentato_invio, whenlog, note, tot_imp, tot_iva } = local;
  const hasTotals = isSame(content, there, priced);
  const kept = { modificato_sn: 'S', tentato_invio, whenlog, ...notes !== there.notes && { note }, ...!hasTotals && { tot_imp, tot_iva } };
  return { ...taken, header: { ...header, ...entered, ...kept }, content, isMixed: !hasTotals && !isSame(content, mine, priced) };
}

/** Whether the user has changed an order too late for the ERP. Nobody knows this of a change without an answer. A new order is there as it was sent. */
const hasLateChanges = ({ id_app, id_mrv, modificato_sn, whenlog }: DocumentiRow): boolean =>
  modificato_sn === 'S' && (id_mrv !== null || triedOrders.attempt(id_app)?.sent !== whenlog);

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
async function copyFiles({ local, content, header }: Change): Promise<readonly CopiedFile[]> {
  if (!local || !content || naming.every((column) => String(header[column]) === String(local[column]))) return [];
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
async function storeRows(db: Sql, document: number, { header, rows: sent, isSameVersion }: Change): Promise<void> {
  if (isSameVersion && sent.length === 0) return;
  const before = await db.select<DocumentiRRow>(sql`SELECT * FROM documenti_r WHERE id_testa_app = ${document} ORDER BY id_rigo_app`);
  const rows = sent.map((row) => rowOf(row, document, header.id_mrv ?? null));
  const areSame = isSameVersion && before.length === rows.length && before.every(({ id_articolo }, i) => id_articolo === rows[i]!.id_articolo);
  if (before.length > 0) await deleteRows(db, before.map(({ id_rigo_app }) => id_rigo_app));
  await insert(db, 'documenti_r', areSame ? rows.map((row, i) => ({ ...before[i], ...row })) : rows);
  if (!sent.some(({ taglie }) => taglie?.length)) return;
  const ids = await db.select<{ id: number }>(sql`SELECT id_rigo_app AS id FROM documenti_r WHERE id_testa_app = ${document} ORDER BY id_rigo_app`);
  await insert(db, 'documenti_r_tg', sent.flatMap((row, i) => sizesOf(row, ids[i]!.id)));
}
