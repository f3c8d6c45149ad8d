// What has become of work on the server since it was sent or downloaded.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { triedRows } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { tell } from '#ui/dialogs.ts';
import { idPra_getImpiantoPraticaOnline } from '../tree/download.ts';
import { includesWholeCase, workIn, type WorkRecord } from '../tree/record.ts';
import { removeWork } from '../tree/remove.ts';
import { storeFromServer } from '../tree/store.ts';
import { noteBegun, takeCorrections, type Version } from './corrections.ts';
import { workOf, type StoredWork } from './list.ts';
import type { Entries, WorkWithSerials } from './rules/entries.ts';
import { inDocuments } from './rules/in-documents.ts';
import { withSerials } from './serials.ts';
import { findDocument, isUndecided } from './unanswered.ts';

interface Attempt {
  /** The time of its last change. */
  readonly sent: number | null;
  /** What was sent. Older versions of the app didn't note it. */
  readonly row?: Entries;
}

/** Work that was sent and has no answer yet. */
export const triedWork = triedRows<Attempt>('pratiche_art');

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
    await takeAnswers(db, id, sent, mine);
    await findDocument(db, company, id, sent);
    late.push(...await workOf(db, { id_pratica_t: id, id_ditta: company }, sql`sn_doc_generato = 'S' AND ${mine}`));
    there.push(...sent);
  }
  if (rows.some(isUndecided)) throw new Failure(text('mob.Pra_MaybeArrived')); // a change would come too late if it is in a document
  if (late.length > 0) void tell(inDocuments(late));
  return there;
}

/** Stores what the office has made of those rows of a case that the server knows. What the user has changed in them stays, unless they are in a document. */
async function takeAnswers(db: Sql, id: number, sent: readonly WorkRecord[], mine: Query): Promise<void> {
  const corrected: Version[] = [];
  const known = await db.transaction(async (db) => {
    const rows = await db.select<WorkWithSerials>(sql`SELECT ${withSerials} FROM pratiche_art w WHERE id_pratica_t = ${id} AND id_pratica_art IS NOT NULL AND ${mine}`);
    await removeWork(db, rows.filter((row) => isUntouched(row) && isMissing(row, sent)).map(({ id_pratica_art_app }) => id_pratica_art_app));
    for (const row of rows) {
      const record = sent.find(({ id_pratica_art }) => id_pratica_art === row.id_pratica_art);
      if (record?.sn_doc_generato === 'S') await storeFromServer(db, id, [record]);
      else if (record && row.sn_modificato === 'S') corrected.push(await takeCorrections(db, row, { record, sent: triedWork.attempt(row.id_pratica_art_app)?.row }));
    }
    return rows.map(({ id_pratica_art_app }) => id_pratica_art_app);
  });
  noteBegun(corrected);
  triedWork.forget(known);
}
