// What has become of work on the server since it was sent or downloaded.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { triedRows } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { tell } from '#ui/dialogs.ts';
import { idPra_getImpiantoPraticaOnline } from '../tree/download.ts';
import { workIn, type WorkRecord } from '../tree/record.ts';
import { storeFromServer } from '../tree/store.ts';
import { workOf, type StoredWork } from './list.ts';
import { inDocuments } from './rules/in-documents.ts';
import { findDocument } from './unanswered.ts';

interface Attempt {
  /** The `whenlog` that was sent. */
  readonly sent: number | null;
  /** The one that the row had on the server before. There was none of a new row. */
  readonly before?: number | null;
}

/** Work that was sent and has no answer yet. */
export const triedWork = triedRows<Attempt>('pratiche_art');

/** Whether the user has changed a row since it was sent without an answer. */
export const isUntouched = ({ id_pratica_art_app, whenlog, sn_eliminato }: PraticheArtRow): boolean =>
  sn_eliminato !== 'S' && triedWork.attempt(id_pratica_art_app)?.sent === whenlog;

interface Compared<Row> {
  /** The rows that still have to be sent. */
  readonly open: readonly Row[];
  /** The work on their cases that the server has. */
  readonly there: readonly WorkRecord[];
}

/**
 * Asks the server what it has of rows that were sent before. The office makes documents, too, and changes work. A change of what is in a document comes too late: the user is told, and gets the
 * row as the server has it. After a missing answer, a row that has changed there is the answer.
 */
export async function compareWork<Row extends PraticheArtRow>(db: Sql, company: number, rows: readonly Row[]): Promise<Compared<Row>> {
  const keys = rows.map(({ id_pratica_art_app }) => id_pratica_art_app);
  const sentBefore = rows.filter(({ id_pratica_art, id_pratica_art_app }) => id_pratica_art || triedWork.has(id_pratica_art_app));
  const [there, late, answered]: [WorkRecord[], StoredWork[], number[]] = [[], [], []];
  for (const id of new Set(sentBefore.map(({ id_pratica_t }) => id_pratica_t!))) {
    const installation = await idPra_getImpiantoPraticaOnline(db, company, id);
    if (!installation.risultato) throw new Failure(text('mob.G_ImpossibileCaricareDati')); // half an answer doesn't say that nothing is in a document
    const sent = workIn(installation);
    const now = await db.select<PraticheArtRow>(sql`SELECT * FROM pratiche_art WHERE id_pratica_art IS NOT NULL AND id_pratica_art_app IN ${oneOf(keys)}`);
    const ownOf = ({ id_pratica_art }: WorkRecord): PraticheArtRow | undefined => now.find((row) => row.id_pratica_art === id_pratica_art);
    const isAnswer = (record: WorkRecord): boolean => {
      const own = ownOf(record);
      return own !== undefined && isUntouched(own) && triedWork.attempt(own.id_pratica_art_app)!.before !== (record.whenlog ?? null);
    };
    const answers = sent.filter(isAnswer);
    await storeFromServer(db, id, sent.filter((record) => answers.includes(record) || (record.sn_doc_generato === 'S' && ownOf(record))));
    await findDocument(db, company, id, sent);
    late.push(...await workOf(db, { id_pratica_t: id, id_ditta: company }, sql`sn_doc_generato = 'S' AND id_pratica_art_app IN ${oneOf(now.map(({ id_pratica_art_app }) => id_pratica_art_app))}`));
    answered.push(...answers.map((record) => ownOf(record)!.id_pratica_art_app));
    triedWork.forget(now.map(({ id_pratica_art_app }) => id_pratica_art_app));
    there.push(...sent);
  }
  if (late.length > 0) void tell(inDocuments(late));
  const settled = new Set([...answered, ...late.map(({ id_pratica_art_app }) => id_pratica_art_app)]);
  return { open: rows.filter(({ id_pratica_art_app }) => !settled.has(id_pratica_art_app)), there };
}
