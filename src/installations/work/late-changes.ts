// What has become of work on the server since it was sent or downloaded.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { editedRows } from '#core/server/edits.ts';
import { triedRows } from '#core/server/tried-rows.ts';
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
import { columnsOf, combined, entriesOf, type Entries, type WorkWithSerials } from './rules/entries.ts';
import { inDocuments } from './rules/in-documents.ts';
import { storeSerials, withSerials } from './serials.ts';
import { findDocument, isUndecided } from './unanswered.ts';

interface Attempt {
  /** The time of its last change. */
  readonly sent: number | null;
  /** What was sent. Older versions of the app didn't note it. */
  readonly row?: Entries;
  /** What was sent before that, also without an answer. */
  readonly earlier?: readonly Entries[];
}

/** Work that was sent and has no answer yet. */
export const triedWork = triedRows<Attempt>('pratiche_art');

/** What the user has changed of work that the server has. */
export const editedWork = editedRows<WorkWithSerials>('pratiche_art', ({ id_pratica_art_app, sn_modificato }) => [id_pratica_art_app, sn_modificato === 'S']);

/** What was sent without an answer, the latest first. */
export const versionsOf = (attempt: Attempt | undefined): readonly (Entries | undefined)[] => [attempt?.row, ...attempt?.earlier ?? []];

/** What the server has of a row. */
const entriesThere = (record: WorkRecord): Entries => entriesOf({ ...record, matricole: JSON.stringify(record.matricole ?? []) });

/** Whether a row without an answer is still as it was sent. */
const isUntouched = ({ id_pratica_art_app, whenlog, sn_eliminato }: PraticheArtRow): boolean =>
  sn_eliminato !== 'S' && triedWork.attempt(id_pratica_art_app)?.sent === whenlog;

/** Whether the office has deleted a row. */
const isMissing = ({ id_pratica_art, id_pratica_imp_r }: PraticheArtRow, sent: readonly WorkRecord[]): boolean =>
  sent.every((record) => record.id_pratica_art !== id_pratica_art) && (id_pratica_imp_r !== null || includesWholeCase(sent));

/**
 * Asks the server what has become of rows that were sent before, and returns the work on their cases that it has. The office makes documents, too, and changes and
 * deletes work. A change of what is in a document comes too late: the user is told, and gets the row as the server has it.
 */
export async function compareWork(db: Sql, company: number, rows: readonly PraticheArtRow[]): Promise<WorkRecord[]> {
  const mine = sql`id_pratica_art_app IN ${oneOf(rows.map(({ id_pratica_art_app }) => id_pratica_art_app))}`;
  const sentBefore = rows.filter(({ id_pratica_art, id_pratica_art_app }) => id_pratica_art || triedWork.has(id_pratica_art_app));
  const [there, late]: [WorkRecord[], StoredWork[]] = [[], []];
  for (const id of new Set(sentBefore.map(({ id_pratica_t }) => id_pratica_t!))) {
    const installation = await idPra_getImpiantoPraticaOnline(db, company, id);
    if (!installation.risultato) throw new Failure(text('mob.G_ImpossibileCaricareDati')); // half an answer doesn't say that nothing is in a document
    const sent = workIn(installation);
    await recognise(db, id, sent, mine);
    await takeAnswers(db, id, sent, mine);
    await findDocument(db, company, id, sent);
    late.push(...await workOf(db, { id_pratica_t: id, id_ditta: company }, sql`sn_doc_generato = 'S' AND ${mine}`));
    there.push(...sent);
  }
  if (rows.some(isUndecided)) throw new Failure(text('mob.Pra_MaybeArrived')); // a change would come too late if it is in a document
  if (late.length > 0) void tell(inDocuments(late));
  return there;
}

/**
 * Finds new rows whose answer was lost among those that the device doesn't know, if nobody has corrected them there: sent again, they would leave the document that they
 * may be in. Of equal rows nobody can tell which one has arrived, so these are sent again.
 */
async function recognise(db: Sql, id: number, sent: readonly WorkRecord[], mine: Query): Promise<void> {
  const here = await db.select<PraticheArtRow & { readonly isMine: number }>(sql`SELECT *, ${mine} AS isMine FROM pratiche_art WHERE id_pratica_t = ${id}`);
  for (const record of sent.filter(({ id_pratica_art }) => !here.some((row) => row.id_pratica_art === id_pratica_art))) {
    const entries = JSON.stringify(entriesThere(record));
    const [row, ...others] = here.filter(({ id_pratica_art, id_pratica_art_app: key }) =>
      !id_pratica_art && versionsOf(triedWork.attempt(key)).some((version) => JSON.stringify(version) === entries));
    if (row?.isMine && others.length === 0) await update(db, 'pratiche_art', { id_pratica_art: record.id_pratica_art }, sql`id_pratica_art_app = ${row.id_pratica_art_app}`);
  }
}

/** Stores what the office has made of those rows of a case that the server knows. What the user has changed in them stays, unless they are in a document. */
async function takeAnswers(db: Sql, id: number, sent: readonly WorkRecord[], mine: Query): Promise<void> {
  const known = await db.transaction(async (db) => {
    const rows = await db.select<WorkWithSerials>(sql`SELECT ${withSerials} FROM pratiche_art w WHERE id_pratica_t = ${id} AND id_pratica_art IS NOT NULL AND ${mine}`);
    await removeWork(db, rows.filter((row) => isUntouched(row) && isMissing(row, sent)).map(({ id_pratica_art_app }) => id_pratica_art_app));
    const isAgain = (row: PraticheArtRow): boolean => !isUntouched(row) && row.sn_eliminato !== 'S' && isMissing(row, sent); // the office has deleted what the user has changed
    await update(db, 'pratiche_art', { id_pratica_art: null }, sql`id_pratica_art_app IN ${oneOf(rows.filter(isAgain).map(({ id_pratica_art_app }) => id_pratica_art_app))}`);
    for (const row of rows) {
      const record = sent.find(({ id_pratica_art }) => id_pratica_art === row.id_pratica_art);
      if (record?.sn_doc_generato === 'S') await storeFromServer(db, id, [record]);
      else if (record && row.sn_modificato === 'S' && row.sn_doc_generato !== 'S') await takeCorrections(db, row, { record, sent: versionsOf(triedWork.attempt(row.id_pratica_art_app)) });
    }
    return rows.map(({ id_pratica_art_app }) => id_pratica_art_app);
  });
  triedWork.forget(known);
}

interface Found {
  /** The row as the office has left it. */
  readonly record: WorkRecord;
  /** What was sent without an answer. */
  readonly sent: readonly (Entries | undefined)[];
  /** What the server has, unless it is the record. */
  readonly there?: Entries;
}

/** Takes over what the office has changed in a row. If the user has changed something else, it still has to be sent. */
export async function takeCorrections(db: Sql, row: WorkWithSerials, { record, sent, there = entriesThere(record) }: Found): Promise<void> {
  const { id_pratica_art_app: key, matricole } = row;
  const [mine, before] = [entriesOf(row), editedWork.before(row)];
  const entries = combined(mine, entriesThere(record), [...sent, before && entriesOf({ ...row, ...before })]);
  const isSame = (one: Entries, other: Entries): boolean => JSON.stringify(one) === JSON.stringify(other);
  const whenlog = isSame(entries, mine) ? row.whenlog : Math.max(row.whenlog ?? 0, record.whenlog ?? 0); // a download takes the row for as new as what is in it
  const isSent = isSame(entries, there);
  await update(db, 'pratiche_art', { ...columnsOf(entries), whenlog, sn_modificato: isSent ? 'N' : 'S' }, sql`id_pratica_art_app = ${key}`);
  await editedWork.set(db, { ...row, whenlog }, isSent ? undefined : there);
  if (entries.matricole !== matricole) await storeSerials(db, key, JSON.parse(entries.matricole) as string[]);
}
