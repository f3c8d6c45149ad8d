// Stores a document that the server has sent.
import type { Sql } from '#database/database.ts';
import { deleteFiles } from '#database/delete-files.ts';
import { insert, insertOne, update, type NewRow } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import type { DocumentType } from '../configuration.ts';
import { deleteRows } from '../rows/store.ts';
import { isInErp } from '../rules/document.ts';
import { idO_AggiornaTestaDoc } from '../totals.ts';
import { textOf, type WithRows } from './articles.ts';
import { contentThere, contentWithRows, isPriced, type Content } from './content.ts';
import { copyFolders, documentFolder, naming, placeOf, type CopiedFile } from './folders.ts';
import { passIds } from './ids.ts';
import { editedOrders, isNews, lastTime, staying, type Staying } from './merge.ts';
import { removeNotes, writeNotes } from './notes.ts';
import { headerOf, rowsThere, type DocumentRecord, type Header, type Row } from './record.ts';
import { isUnchanged, triedOrders } from './unanswered.ts';

type Read = Parameters<typeof isUnchanged>[0];

interface Options {
  /** The types of the document's company. */
  readonly types: readonly DocumentType[];
  /** The order that this copy replaces in any case, unless it has been changed or deleted since it was read. */
  readonly replaces?: Read;
}

/**
 * Stores a document from the server. The local one keeps its id, and with it mails, attachments and links to cases, and also what the user has changed. Returns the
 * local id of a document that is not as it was.
 */
export async function storeServerCopy(db: Sql, record: DocumentRecord, { types, replaces }: Options): Promise<number | undefined> {
  if (!record.id_mrv && !record.id_doc_erp) return undefined;
  const sent = headerOf(record, types.find(({ cod }) => cod === record.cod_doc));
  const isNewFor = (local: DocumentiRow): boolean => replaces !== undefined || isNews(local, headerFor(local, sent));
  const before = await find(db, record, replaces);
  const copied = before && isNewFor(before) ? await copyFiles(before, headerFor(before, sent)) : [];
  return db.transaction(async (db) => {
    const local = await find(db, record, replaces);
    if (!local) return replaces ? undefined : add(db, { header: sent, record });
    const header = headerFor(local, sent);
    const hasNewIds = await takeIds(db, local, header);
    if (!isNewFor(local)) return hasNewIds ? local.id_app : undefined;
    const [mine, there] = [await contentWithRows(db, local), contentThere(header, record)];
    const stays = replaces || isInErp(header) ? {} : staying(local, mine, there);
    await takeOver(db, local, { header, record, mine, there, stays, isSameVersion: !replaces && (header.whenlog ?? 0) === lastTime(local) });
    if (copied.length > 0) await leaveOldFiles(db, local.id_app, copied);
    return local.id_app;
  });
}

/** The server may leave out ids and what the folders are named after, and may still name the prospect that has become the customer of an order. */
const headerFor = (local: DocumentiRow, sent: Header): Header => ({
  ...sent, ...Object.fromEntries((['id_mrv', ...naming] as const).filter((column) => !sent[column]).map((column) => [column, local[column]])),
  ...!sent.id_sogg && local.id_sogg && { id_sogg: local.id_sogg, id_prosp: null },
});

interface Copy { readonly header: Header; readonly record: DocumentRecord }

interface News extends Copy {
  readonly mine: WithRows<Content>;
  readonly there: WithRows<Content>;
  readonly stays: Staying;
  /** Whether the device has had the same version before. */
  readonly isSameVersion: boolean;
}

/** Adds a document. If it was on the device before, its unsent mails are still there. */
async function add(db: Sql, copy: Copy): Promise<number> {
  const { id_ditta, id_mrv, id_doc_erp } = copy.header;
  const id = await insertOne(db, 'documenti', copy.header);
  await db.run(sql`UPDATE mail_doc SET id_doc_app = ${id} WHERE id_az_mrv = ${id_ditta} AND (id_doc_mrv = ${id_mrv} OR id_doc_erp = ${id_doc_erp || null})`);
  await insertRows(db, id, rowsThere(copy.record, id_mrv));
  await storeNotes(db, id, copy);
  return id;
}

/** Gives a document its new content: the server's, but for what `stays`. */
async function takeOver(db: Sql, local: DocumentiRow, copy: News): Promise<void> {
  const { header, there, stays, isSameVersion } = copy;
  const id = local.id_app;
  await update(db, 'documenti', headerBeside(stays, local, header), sql`id_app = ${id}`);
  await replaceRows(db, id, copy);
  if (!('note' in stays)) await storeNotes(db, id, copy);
  if (isPriced(stays) && local.stato_all !== 'S') await idO_AggiornaTestaDoc(db, id);
  await editedOrders.set(db, local, Object.keys(stays).length > 0 ? { whenlog: header.whenlog, content: there.content } : undefined);
  if (!isSameVersion) await db.afterCommit(async () => triedOrders.forget([id])); // the same version as before knows nothing of what was sent since
}

/** What the header takes over from the server. The wish to send an order stays, because its mails may not have been sent yet. */
function headerBeside(stays: Staying, { modificato_sn, whenlog, tot_imp, tot_iva }: DocumentiRow, header: Header): NewRow<'documenti'> {
  const taken = Object.fromEntries(Object.entries(header).filter(([column]) => column !== 'tentato_invio' && !(column in stays)));
  if (Object.keys(stays).length > 0) return { ...taken, modificato_sn: 'S', whenlog, ...isPriced(stays) && { tot_imp, tot_iva } };
  return modificato_sn === 'S' ? { ...taken, err_trasf_mrv: 'N' } : taken; // the change has arrived after all
}

const storeNotes = (db: Sql, document: number, { record: { righe_note: notes = [] } }: Copy): Promise<void> =>
  db.afterCommit(() => (notes.length > 0 ? writeNotes(document, notes) : removeNotes(document)));

/** Gives an order the ids that it does not have yet, if there are any. Once it is in the ERP, it is never sent again. */
async function takeIds(db: Sql, local: DocumentiRow, { id_mrv, id_doc_erp, nr_doc_erp }: Header): Promise<boolean> {
  if (id_mrv === local.id_mrv && id_doc_erp === local.id_doc_erp) return false;
  await update(db, 'documenti', { id_mrv, id_doc_erp, ...!isInErp(local) && isInErp({ id_doc_erp }) && { tentato_invio: 'N' } }, sql`id_app = ${local.id_app}`);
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
async function copyFiles(local: DocumentiRow, header: Header): Promise<readonly CopiedFile[]> {
  if (naming.every((column) => String(header[column]) === String(local[column]))) return [];
  const [from, to] = [await documentFolder(local), await documentFolder(header)];
  return from.prints === to.prints ? [] : copyFolders(from, to);
}

/** The attachments are now where their files were copied to. */
async function leaveOldFiles(db: Sql, document: number, copied: readonly CopiedFile[]): Promise<void> {
  const attachments = await db.select<{ id: number; path: string }>(sql`SELECT id_documento_all_app AS id, path FROM documenti_all WHERE id_doc_testa = ${document} AND path <> ''`);
  const moved = attachments.flatMap(({ id, path }) => copied.filter(({ from }) => from === placeOf(path)).map(({ to }) => [to, id]));
  await db.runMany('UPDATE documenti_all SET path = ? WHERE id_documento_all_app = ?', moved);
  await deleteFiles(db, copied.map(({ from }) => `documents/${from}` as const));
}

async function replaceRows(db: Sql, document: number, { mine: { rows: before }, there, stays, isSameVersion }: News): Promise<void> {
  const rows = stays.rows ?? there.rows;
  if (rows.length === 0 && isSameVersion) return; // the ERP doesn't always send the rows
  const withoutNumbers = (list: readonly Row[]): string => JSON.stringify(list.map((row) => ({ ...row, id_rigo_mrv: null })));
  if (withoutNumbers(rows) === withoutNumbers(before)) return; // the server numbers them with each sending
  const ids = keptIds(rows, before, isSameVersion ? ['id_articolo', 'id_colore', 'qta', 'taglie'] : undefined); // the server may have completed the other columns
  if (before.length > 0) await deleteRows(db, before.map(({ id_rigo_app }) => id_rigo_app!));
  await insertRows(db, document, rows.map((row, i) => ({ ...row, id_rigo_app: ids[i] })));
}

/**
 * The local ids that rows keep, because one of them may be open in its editor. Rows are shown in the order of these ids, so all that follow the first changed one get new
 * ones. Only these `columns` tell whether a row has changed.
 */
function keptIds(rows: readonly Row[], before: readonly Row[], columns?: readonly (keyof Row)[]): Row['id_rigo_app'][] {
  const texts = before.map((row) => textOf([row], columns));
  let next = 0;
  return rows.map((row) => {
    const at = texts.indexOf(textOf([row], columns), next);
    next = at < 0 ? texts.length : at + 1;
    return before[at]?.id_rigo_app;
  });
}

async function insertRows(db: Sql, document: number, rows: readonly Row[]): Promise<void> {
  await insert(db, 'documenti_r', rows.map((row) => {
    const { taglie: _, ...columns } = row;
    return { ...columns, id_testa_app: document };
  }));
  if (!rows.some(({ taglie }) => taglie.length > 0)) return;
  const stored = await db.select<{ id: number }>(sql`SELECT id_rigo_app AS id FROM documenti_r WHERE id_testa_app = ${document} ORDER BY id_rigo_app`);
  await insert(db, 'documenti_r_tg', rows.flatMap(({ taglie }, i) => taglie.map((size) => ({ ...size, id_rigo_app: stored[i]!.id }))));
}
