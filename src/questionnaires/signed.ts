// Whether filled-in questionnaires are signed.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import type { QuestCompilaRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';

/** Whether a questionnaire has a signed PDF, and one that was made after the last change of its answers. Only signed PDFs are kept. */
async function printsOf(db: Sql, { id_quest_compila, dt_compilazione }: QuestCompilaRow): Promise<{ readonly all: number; readonly valid: number }> {
  const [counted] = await db.select<{ all: number; valid: number }>(sql`
    SELECT count(*) AS "all", count(iif(whenlog >= ${dt_compilazione}, 1, NULL)) AS valid FROM quest_compila_all
    WHERE id_quest_compila = ${id_quest_compila} AND nome_file LIKE 'PDFPRINT\\_%' ESCAPE '\\'`);
  return counted!;
}

export const isSigned = async (db: Sql, compilation: QuestCompilaRow): Promise<boolean> => (await printsOf(db, compilation)).valid > 0;

/** Refuses a questionnaire without a valid signature. */
export async function qst_checkPdfFirmatoPerCompilazione(db: Sql, compilation: QuestCompilaRow): Promise<void> {
  const { all, valid } = await printsOf(db, compilation);
  if (valid === 0) throw new Failure(text(all === 0 ? 'mob.Qst_PdfNonTrovato' : 'mob.Qst_PdfNonFirmato'));
}
