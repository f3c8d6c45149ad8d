// What has become of work on the server since it was sent or downloaded.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { isAnswer, triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { tell } from '#ui/dialogs.ts';
import { idPra_getImpiantoPraticaOnline } from '../tree/download.ts';
import { workIn, type WorkRecord } from '../tree/record.ts';
import { removeWork } from '../tree/remove.ts';
import { storeFromServer } from '../tree/store.ts';
import { workOf, type StoredWork } from './list.ts';
import { inDocuments } from './rules/in-documents.ts';
import { findDocument } from './unanswered.ts';

/** Work that was sent and has no answer yet, with the `whenlog` that it had on the server before. */
export const triedWork = triedRows<SentRow>('pratiche_art');

/** Whether a row without an answer is still as it was sent. */
export const isUntouched = ({ id_pratica_art_app, whenlog, sn_eliminato }: PraticheArtRow): boolean =>
  sn_eliminato !== 'S' && triedWork.attempt(id_pratica_art_app)?.sent === whenlog;

/** Whether the office has deleted a row. Some servers send no work on the case as a whole. */
const isMissing = ({ id_pratica_art, id_pratica_imp_r }: PraticheArtRow, sent: readonly WorkRecord[]): boolean =>
  sent.every((record) => record.id_pratica_art !== id_pratica_art) && (id_pratica_imp_r !== null || sent.some((record) => !record.id_pratica_imp_r));

interface Compared<Row> {
  /** The rows that still have to be sent. */
  readonly open: readonly Row[];
  /** The work on their cases that the server has. */
  readonly there: readonly WorkRecord[];
}

/**
 * Asks the server what has become of rows that were sent before. The office makes documents, too, and changes and deletes work. A change of what is in a
 * document comes too late: the user is told, and gets the row as the server has it.
 */
export async function compareWork<Row extends PraticheArtRow>(db: Sql, company: number, rows: readonly Row[]): Promise<Compared<Row>> {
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
  if (late.length > 0) void tell(inDocuments(late));
  const waiting = await db.select<{ key: number }>(sql`
    SELECT id_pratica_art_app AS key FROM pratiche_art WHERE ${mine} AND (id_pratica_art IS NULL OR sn_modificato = 'S' OR sn_eliminato = 'S')`);
  return { open: rows.filter(({ id_pratica_art_app }) => waiting.some(({ key }) => key === id_pratica_art_app)), there };
}

/** Stores what the server has of those rows of a case that are in a document, or whose missing answer it is. */
async function takeAnswers(db: Sql, id: number, sent: readonly WorkRecord[], mine: Query): Promise<void> {
  const known = await db.select<PraticheArtRow>(sql`SELECT * FROM pratiche_art WHERE id_pratica_t = ${id} AND id_pratica_art IS NOT NULL AND ${mine}`);
  await removeWork(db, known.filter((row) => isUntouched(row) && isMissing(row, sent)).map(({ id_pratica_art_app }) => id_pratica_art_app));
  await storeFromServer(db, id, sent.filter((record) => {
    const row = known.find(({ id_pratica_art }) => id_pratica_art === record.id_pratica_art);
    return row && (record.sn_doc_generato === 'S' || (isUntouched(row) && isAnswer(triedWork.attempt(row.id_pratica_art_app), row.whenlog, record.whenlog ?? null)));
  }));
  triedWork.forget(known.map(({ id_pratica_art_app }) => id_pratica_art_app));
}
