// Filled-in questionnaires are printed and signed. The signed PDF becomes an attachment.
import { isCopyOf } from '#attachments/rules/limits.ts';
import { all_checkAnnotazioni, all_checkFirmaGrafometrica, asideOf } from '#attachments/signature/edits.ts';
import { all_getTipiAllPerArea } from '#attachments/types.ts';
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { QuestCompilaRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { dataFolder, documentsFolder } from '#device/files.ts';
import { openToSign, takeSigned } from '#device/pdf.ts';
import { pickFile } from '#device/pick-file.ts';
import { stampaQuestionarioCompilato } from '#documents/print/questionnaire.ts';
import { idOrd_openConfirm, onlyOrChosen } from '#ui/dialogs.ts';
import { pathOf } from './files.ts';

/** Whether a PDF is signed: drawn on the device (C), edited in another app (L), or with a signature field. */
async function qst_checkFirmaPdf(path: string, kind: string | null): Promise<boolean> {
  const failed = worded((reason) => `${text('mob.Qst_impossVerificareFirma')} : ${reason}`);
  if (kind === 'C') return true;
  if (kind === 'L') return (await all_checkAnnotazioni([path]).catch(failed))[path]!;
  return (await all_checkFirmaGrafometrica([path]).catch(failed))[path]!.firmati > 0;
}

const nameIn = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

/** Hands a PDF to the app that signs it, and takes the signed copy that the user chooses. */
async function qst_firmaERecuperaFile(path: string): Promise<void> {
  const name = nameIn(path);
  await openToSign(path);
  if (!await idOrd_openConfirm(text('mob.Qst_Firma'), `${text('mob.Qst_ChooseSigned')}\n${name}`, text('mob.G_Sfoglia'), text('mob.G_Annulla'))) return; // the browser opens its file chooser only after a tap
  const file = await pickFile('application/pdf');
  if (!file) return;
  if (!isCopyOf(name, file.name) || !await takeSigned(path, file)) throw new Failure(`${text('mob.Qst_noFileCorrispon')} (${name})`);
}

/** Lets the user choose the type of the signed PDF, if there are several. */
async function typeOfPdf(db: Sql, company: number): Promise<number | undefined> {
  const types = await all_getTipiAllPerArea(db, 'QUEST', { company, onlyUploadable: true, extensions: ['pdf'] });
  if (types.length === 0) throw new Failure(text('mob.G_NoTipoAllegatoAbil'));
  return (await onlyOrChosen(text('mob.Qst_TipoAllegato'), types, ({ descrizione }) => descrizione))?.id_tipo_allegato;
}

/** Prints a questionnaire, and lets it be signed. The signed PDF becomes an attachment of this type. One that comes back without a signature is dropped. */
export async function qst_stampaEFirmaQuestionario(db: Sql, id: number, type?: number): Promise<void> {
  const [compilation] = await db.select<QuestCompilaRow & { company: number }>(sql`
    SELECT c.*, id_ditta AS company FROM quest_compila c JOIN questionari q ON q.id_questionario = c.id_questionario WHERE id_quest_compila = ${id}`);
  if (!compilation) throw new Failure(text('mob.Qst_CompilNonTrovata'));
  const path = await stampaQuestionarioCompilato(db, id, compilation.firma);
  try {
    if (compilation.firma !== 'C') await qst_firmaERecuperaFile(path);
    const chosen = await qst_checkFirmaPdf(path, compilation.firma) ? type ?? await typeOfPdf(db, compilation.company) : undefined;
    if (chosen) await keep(db, id, chosen, path);
  } finally {
    await Promise.all([path, asideOf(path)].map((each) => documentsFolder.remove(each).catch(console.warn)));
  }
}

async function keep(db: Sql, id_quest_compila: number, id_tipo_allegato: number, path: string): Promise<void> {
  const [nome_file, content] = [nameIn(path), await documentsFolder.read(path)];
  await dataFolder.write(pathOf({ id_quest_compila, nome_file }), content);
  await insert(db, 'quest_compila_all', [{ id_quest_compila, id_tipo_allegato, nome_file, dimensione: content.length, whenlog: Date.now(), inviato: 'N' }]);
}
