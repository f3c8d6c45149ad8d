// Documents that were to be made from work on a case as a whole, and whose answer got lost. Some servers don't send this work, but the case lists its documents.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { askForCases } from '#cases/download/cases.ts';
import type { CaseRecord } from '#cases/download/record.ts';
import { triedRows } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import type { WorkRecord } from '../tree/record.ts';
import { linkWork } from '../tree/store.ts';

interface Attempt {
  readonly cod_doc: string;
  /** The work as it was sent. */
  readonly rows: readonly (PraticheArtRow & { readonly id_pratica_art: number })[];
  /** The ids of the documents that the case had before. */
  readonly before: readonly (number | undefined)[];
}

/** The latest attempt for a case, by the id of the case. */
const tried = triedRows<Attempt>('pratiche_doc');

async function documentsOf(db: Sql, company: number, id: number): Promise<NonNullable<CaseRecord['documenti']>> {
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

/** Finds out whether the server has made the document, unless it sends work on the case as a whole: that says so itself. */
export async function findDocument(db: Sql, company: number, id: number, sent: readonly WorkRecord[]): Promise<void> {
  const attempt = tried.attempt(id);
  if (!attempt) return;
  const documents = sent.every(({ id_pratica_imp_r }) => id_pratica_imp_r) ? await documentsOf(db, company, id) : [];
  const made = documents.filter(({ id_pra_doc, cod_doc }) => cod_doc === attempt.cod_doc && !attempt.before.includes(id_pra_doc));
  if (made.length > 0) {
    await db.transaction(async (db) => {
      await insert(db, 'pratiche_art', attempt.rows.map((row) => ({ ...row, sn_doc_generato: 'S' })), 'OR REPLACE');
      await linkWork(db, attempt.rows.map(({ id_pratica_art }) => (
        { id_pratica_art, pratiche_doc: made.map(({ id_pra_doc, cod_doc, num_doc }) => ({ id_pratica_doc: id_pra_doc!, cod_doc, nr_doc_web: num_doc })) })));
    });
  }
  tried.forget([id]);
}
