// What the office has made of work since it was sent or downloaded.
import { combined } from '#base/changes.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { tell } from '#ui/dialogs.ts';
import { idPra_getImpiantoPraticaOnline } from '../tree/download.ts';
import { includesWholeCase, workIn, type WorkRecord } from '../tree/record.ts';
import { removeWork } from '../tree/remove.ts';
import { storeFromServer } from '../tree/store.ts';
import { workOf, type StoredWork } from './list.ts';
import { originalOf } from './rules/copies.ts';
import { columnsOf, entriesOf, groups, isSame, type Entries, type WorkWithSerials } from './rules/entries.ts';
import { inDocuments } from './rules/in-documents.ts';
import { storeSerials, withSerials } from './serials.ts';
import { findDocument, isUndecided } from './unanswered.ts';
import { editedWork, triedWork } from './versions.ts';

/**
 * Asks the server what has become of rows that were sent before. The office makes documents, too, and changes and deletes work. A change of what is in a document comes
 * too late: the user is told, and gets the row as the server has it.
 */
export async function compareWork(db: Sql, company: number, rows: readonly PraticheArtRow[]): Promise<void> {
  const sentBefore = rows.filter(({ id_pratica_art, id_pratica_art_app }) => id_pratica_art || triedWork.has(id_pratica_art_app));
  const these = sql`id_pratica_art_app IN ${oneOf(sentBefore.map(({ id_pratica_art_app }) => id_pratica_art_app))}`;
  const late: StoredWork[] = [];
  for (const id of new Set(sentBefore.map(({ id_pratica_t }) => id_pratica_t!))) {
    const installation = await idPra_getImpiantoPraticaOnline(db, company, id);
    if (!installation.risultato) throw new Failure(text('mob.G_ImpossibileCaricareDati')); // half an answer doesn't say that nothing is in a document
    const there = workIn(installation);
    await recognise(db, id, there);
    const arrived = await takeChanges(db, id, there, these);
    await findDocument(db, company, id, there);
    late.push(...await workOf(db, { id_pratica_t: id, id_ditta: company }, sql`sn_doc_generato = 'S' AND ${these} AND id_pratica_art_app NOT IN ${oneOf(arrived)}`));
  }
  if (rows.some(isUndecided)) throw new Failure(text('mob.Pra_MaybeArrived')); // a change would come too late if it is in a document
  if (late.length > 0) void tell(inDocuments(late));
}

/** What the server has of a row. */
const entriesThere = (record: WorkRecord): Entries => entriesOf({ ...record, matricole: JSON.stringify(record.matricole ?? []) });

/** Gives new rows whose answer was lost the ids of their copies on the server. */
async function recognise(db: Sql, id: number, there: readonly WorkRecord[]): Promise<void> {
  const here = await db.select<PraticheArtRow>(sql`SELECT * FROM pratiche_art WHERE id_pratica_t = ${id}`);
  const known = new Set(here.map(({ id_pratica_art }) => id_pratica_art));
  const sent = new Map(here.flatMap(({ id_pratica_art, id_pratica_art_app: key }) => {
    const entries = !id_pratica_art && triedWork.attempt(key)?.row;
    return entries ? [[key, entries]] : [];
  }));
  for (const record of there.filter(({ id_pratica_art }) => !known.has(id_pratica_art))) {
    const key = originalOf(entriesThere(record), sent);
    if (key === undefined) continue;
    await update(db, 'pratiche_art', { id_pratica_art: record.id_pratica_art }, sql`id_pratica_art_app = ${key}`);
    sent.delete(key);
  }
}

/** Stores what has become of rows of a case that were sent before. Returns the keys of those of which the server has all that the user has entered. */
async function takeChanges(db: Sql, id: number, there: readonly WorkRecord[], these: Query): Promise<number[]> {
  return db.transaction(async (db) => {
    const arrived: number[] = [];
    for (const row of await db.select<WorkWithSerials>(sql`SELECT ${withSerials} FROM pratiche_art w WHERE id_pratica_t = ${id} AND ${these}`)) {
      const record = there.find(({ id_pratica_art }) => id_pratica_art === row.id_pratica_art);
      if (record && await takeCorrections(db, row, record)) arrived.push(row.id_pratica_art_app);
      const isMissing = !record && (row.id_pratica_imp_r !== null || includesWholeCase(there));
      if (isMissing && (row.id_pratica_art || row.sn_eliminato === 'S')) await takeDeletion(db, row);
    }
    return arrived;
  });
}

/** Takes over what the office has changed in a row. The result says whether the server has all that the user has entered. Nothing of it can be added to a document. */
async function takeCorrections(db: Sql, row: WorkWithSerials, record: WorkRecord): Promise<boolean> {
  const { id_pratica_art_app: key, id_pratica_t, matricole, sn_eliminato } = row;
  const [mine, there] = [entriesOf(row), entriesThere(record)];
  const before = editedWork.before(row);
  const entries = combined(mine, there, [triedWork.attempt(key)?.row, before && entriesOf({ ...row, ...before })], groups);
  const hasArrived = isSame(entries, there);
  if (record.sn_doc_generato === 'S') await storeFromServer(db, id_pratica_t!, [record]);
  else {
    await update(db, 'pratiche_art', { ...columnsOf(entries), sn_modificato: hasArrived ? 'N' : 'S' }, sql`id_pratica_art_app = ${key}`);
    await editedWork.set(db, row, hasArrived ? undefined : there);
    if (entries.matricole !== matricole) await storeSerials(db, key, JSON.parse(entries.matricole) as string[]);
  }
  return hasArrived && sn_eliminato !== 'S';
}

/** The server doesn't have a row, or not any more. If the user has changed it since it was sent, it becomes a new one, unless he has deleted it, too. */
async function takeDeletion(db: Sql, { id_pratica_art_app: key, whenlog, sn_eliminato }: PraticheArtRow): Promise<void> {
  if (sn_eliminato === 'S' || triedWork.attempt(key)?.sent === whenlog) await removeWork(db, [key]);
  else await update(db, 'pratiche_art', { id_pratica_art: null }, sql`id_pratica_art_app = ${key}`);
}
