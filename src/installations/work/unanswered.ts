// Documents that were to be made from work on a case as a whole, and whose answer got lost. Some servers don't send this work, but the case lists its documents. The
// office makes documents, too: only the user can say which one is his.
import { shortDate } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { askForCases } from '#cases/download/cases.ts';
import type { DocumentRecord } from '#cases/download/record.ts';
import { triedRows } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { chooseRecord } from '#ui/dialogs.ts';
import { includesWholeCase, type WorkRecord } from '../tree/record.ts';
import { linkWork } from '../tree/store.ts';

interface Attempt {
  readonly cod_doc: string;
  /** The work as it was sent. */
  readonly rows: readonly (PraticheArtRow & { readonly id_pratica_art: number })[];
  /** The ids of the documents that the case had before. */
  readonly before: readonly (number | undefined)[];
  /** What was made of it, once the user has said so. */
  readonly made?: readonly DocumentRecord[];
}

/** The latest attempt for a case, by the id of the case. */
const tried = triedRows<Attempt>('pratiche_doc');

async function documentsOf(db: Sql, company: number, id: number): Promise<readonly DocumentRecord[]> {
  const { records: [record] } = await askForCases(db, company, [id]);
  if (!record) throw new Failure(text('mob.Pra_PraticaNonTrovata'));
  return record.documenti ?? [];
}

interface Wanted { readonly company: number; readonly id: number; readonly cod_doc: string; readonly rows: readonly number[] }

/** Makes a document from rows of work, given by the server's ids, and stores it. Until that is done it counts as unanswered, also after a restart of the app. */
export async function makeDocument(db: Sql, { company, id, cod_doc, rows: ids }: Wanted, make: () => Promise<void>): Promise<void> {
  const rows = await db.select<Attempt['rows'][number]>(sql`SELECT * FROM pratiche_art WHERE id_pratica_imp_r IS NULL AND id_pratica_art IN ${oneOf(ids)}`);
  if (rows.length === 0) return make();
  const before = (await documentsOf(db, company, id)).map(({ id_pra_doc }) => id_pra_doc);
  await tried.sending([[id, { cod_doc, rows, before }]], make);
}

/**
 * Stores what has become of the document, unless the server sends work on the case as a whole: that says so itself. The result is what it may be, as long as
 * the user has not said it.
 */
export async function findDocument(db: Sql, company: number, id: number, sent: readonly WorkRecord[]): Promise<readonly DocumentRecord[]> {
  const attempt = tried.attempt(id);
  if (!attempt) return [];
  const { cod_doc, rows, before, made = [] } = attempt;
  const documents = !attempt.made && !includesWholeCase(sent) ? await documentsOf(db, company, id) : [];
  const candidates = documents.filter((document) => document.cod_doc === cod_doc && !before.includes(document.id_pra_doc));
  if (candidates.length > 0) return candidates;
  if (made.length > 0) {
    await db.transaction(async (db) => {
      await insert(db, 'pratiche_art', rows.map((row) => ({ ...row, sn_doc_generato: 'S' })), 'OR REPLACE');
      await linkWork(db, rows.map(({ id_pratica_art }) => (
        { id_pratica_art, pratiche_doc: made.map(({ id_pra_doc, cod_doc, num_doc }) => ({ id_pratica_doc: id_pra_doc!, cod_doc, nr_doc_web: num_doc })) })));
    });
  }
  tried.forget([id]);
  return [];
}

/** Asks which of these documents the user has made, if any. The result is false if he doesn't want to say it now. */
export async function identifyDocument(id: number, candidates: readonly DocumentRecord[]): Promise<boolean> {
  const chosen = await chooseRecord(text('mob.Imp_WhichMade'), [...candidates, 'none' as const], (one) =>
    (one === 'none' ? text('mob.G_No') : [one.cod_doc, one.num_doc, one.data_doc && shortDate(one.data_doc)].filter(Boolean).join(' ')));
  const attempt = tried.attempt(id); // gone if he has said it on another page meanwhile
  if (chosen && attempt) tried.note([[id, { ...attempt, made: chosen === 'none' ? [] : [chosen] }]]);
  return chosen !== undefined;
}

/** Whether a row may be in a document of which the user has not said whether it is his. */
export const isUndecided = ({ id_pratica_t, id_pratica_art }: PraticheArtRow): boolean =>
  tried.attempt(id_pratica_t!)?.rows.some((row) => row.id_pratica_art === id_pratica_art) ?? false;
