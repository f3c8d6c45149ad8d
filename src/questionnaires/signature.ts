// The signed prints of filled-in questionnaires.
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import type { QuestCompilaAllRow, QuestCompilaRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { dataFolder, type Folder } from '#device/files.ts';
import { checkAnnotazioni, checkFirme } from '#device/pdf.ts';
import { pathOf } from './files.ts';

/** Whether PDFs are signed: drawn on the device (C), edited in another app (L), or with a signature field. */
export async function qst_checkFirmaPdf(paths: readonly string[], kind: string | null, folder: Folder): Promise<boolean> {
  const failed = worded((reason) => `${text('mob.Qst_impossVerificareFirma')} : ${reason}`);
  if (kind === 'C') return true;
  if (kind === 'L') return Object.values(await checkAnnotazioni(paths, folder).catch(failed)).every(Boolean);
  return Object.values(await checkFirme(paths, folder).catch(failed)).every(({ firmati }) => firmati > 0);
}

/** Refuses a questionnaire without a signed print. A print that was made before the last change of the answers doesn't count. */
export async function qst_checkPdfFirmatoPerCompilazione(db: Sql, { id_quest_compila, firma, dt_compilazione }: QuestCompilaRow): Promise<void> {
  const prints = await db.select<QuestCompilaAllRow>(sql`SELECT * FROM quest_compila_all WHERE id_quest_compila = ${id_quest_compila} AND nome_file LIKE 'PDFPRINT\\_%' ESCAPE '\\'`);
  if (prints.length === 0) throw new Failure(text('mob.Qst_PdfNonTrovato'));
  const present = prints.filter(({ whenlog }) => whenlog! >= dt_compilazione!);
  if (present.length === 0 || !await qst_checkFirmaPdf(present.map(pathOf), firma, dataFolder)) throw new Failure(text('mob.Qst_PdfNonFirmato'));
}
