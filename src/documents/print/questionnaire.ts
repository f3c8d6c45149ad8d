// Prints filled-in questionnaires with the layouts of the back office.
import { dateText } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { all_creaFileTimestamp, asideOf } from '#attachments/signature/edits.ts';
import { userName } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { QuestCompilaRow, QuestionariRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { qst_getAttributoQuestionario, qst_getDomandeQuest } from '#questionnaires/questionnaires.ts';
import { qst_getTipoDatiAttrPerTipoAttr } from '#questionnaires/rules/storage-kind.ts';
import { cleaned } from '#ui/markup.ts';
import { questionnairePage, type Attribute, type FilledIn } from './rules/questionnaire.ts';
import { creaPdfOffline, withTime } from './save.ts';
import type { Markup } from './rules/template.ts';
import { placesIn, signedOnDevice } from './signatures.ts';

const failed = (reason: string): Failure => new Failure(`${text('mob.Qst_impStampareQst')}${reason}`);

/** Prints a filled-in questionnaire, and returns the path of the PDF in `documentsFolder`. With the kind "C" the customer signs it first, if the layouts have a place for it. */
export async function stampaQuestionarioCompilato(db: Sql, compilation: number, signature: string | null): Promise<string> {
  const printed = await read(db, compilation);
  const { id_questionario, id_ditta } = printed.questionnaire;
  const [folder, name] = [`Veprado/QUEST_${id_ditta}`, `PDFPRINT_${id_questionario}-${compilation}`];
  const left = signature === 'C' ? undefined : await leftPrint(folder, name, printed.compilation.dt_compilazione ?? 0);
  if (left) return left;
  const { header, html, footer } = questionnairePage(printed);
  const parts = [header, html, footer].map((part) => `<section>${part}</section>`).join('');
  const page = signature === 'C' && placesIn(parts) ? await signedOnDevice(parts) : parts;
  if (!page) throw failed(`<br>${text('mob.Qst_PDFNonFirmato')}`);
  const day = dateText(Date.now(), '_').replace(/\d\d(?=\d\d$)/, '');
  const path = await creaPdfOffline(split(page), withTime(name, day), folder);
  await all_creaFileTimestamp(folder, path.slice(folder.length + 1)); // the others in this folder may be signed
  return path;
}

/** The print that the user was signing in another app when the phone closed this one. He may have its signed copy already. */
async function leftPrint(folder: string, name: string, changed: number): Promise<string | undefined> {
  const files = await documentsFolder.list(folder);
  const isValid = (print: string): boolean => files.some((file) => file.name === asideOf(print) && file.changed >= changed);
  const left = files.find((file) => file.name.startsWith(`${name}-`) && isValid(file.name));
  return left && `${folder}/${left.name}`;
}

/** The three parts of a page. The styles of each count for all of them. */
function split(page: string): { readonly header: string; readonly html: string; readonly footer: string } {
  const { body, head } = new DOMParser().parseFromString(page, 'text/html');
  const styles = Array.from([head, body], (part) => Array.from(part.querySelectorAll('style, link'), (style) => style.outerHTML)).flat();
  const [header, html, footer] = Array.from(body.children, (part) => part.innerHTML) as [string, string, string];
  return { header, html: styles.join('') + html, footer };
}

/** What the back office has written with markup. */
const markup = (text?: string | null): Markup => ({ markup: cleaned(text ?? '') });

async function read(db: Sql, id: number): Promise<FilledIn> {
  const [compilation] = await db.select<QuestCompilaRow>(sql`SELECT * FROM quest_compila WHERE id_quest_compila = ${id}`);
  const [questionnaire] = await db.select<QuestionariRow>(sql`SELECT * FROM questionari WHERE id_questionario = ${compilation?.id_questionario ?? null}`);
  if (!compilation || !questionnaire) throw failed(' (NO_DATA_T)');
  const answers = await db.select<Omit<FilledIn['answers'][number], 'question'> & { readonly question: string | null }>(sql`
    SELECT testo_r AS question, scelt_testo AS answer, punteggio AS score, note_obbl, r.note
    FROM quest_compila_r r JOIN quest_scelte s ON s.id_scelta = r.id_scelta JOIN quest_domande d ON d.id_domanda = s.id_domanda
    WHERE id_quest_compila = ${id} ORDER BY ord_r, ord_scel`);
  if (answers.length === 0 && (await qst_getDomandeQuest(db, questionnaire.id_questionario, id)).length > 0) throw failed(' (NO_DATA_R)');
  const [equipment] = await db.select<{ table: string | null }>(sql`
    SELECT info_impianto AS "table" FROM pratica_quest q JOIN pratiche_t p ON p.id_pratica_t = q.id_pratica WHERE id_quest_compila = ${id}`);
  return {
    questionnaire, introduction: markup(questionnaire.testo), compilation, answers: answers.map((answer) => ({ ...answer, question: markup(answer.question) })),
    subject: await subjectOf(db, compilation.id_soggetto, questionnaire.id_ditta),
    attribute: await attributeOf(db, id, questionnaire), equipment: markup(equipment?.table), user: userName(),
  };
}

/** The customer, or the company itself if there is none in its address book. */
async function subjectOf(db: Sql, subject: number | null, company: number): Promise<FilledIn['subject']> {
  const [found] = await db.select<FilledIn['subject']>(sql`
    SELECT cod_sog AS code, rag_soc_ric AS name, indirizzo, localita, cap, provincia, nazione FROM vsg_anasog
    WHERE id_sogg = ${subject === null ? null : String(subject)} AND id_az_mrv = ${company}
    UNION ALL SELECT cod_ditta, descr, indirizzo, localita, cap, provincia, nazione FROM aziende WHERE id_az_mrv = ${company} LIMIT 1`);
  return found!;
}

async function attributeOf(db: Sql, compilation: number, questionnaire: QuestionariRow): Promise<Attribute | undefined> {
  const { attribute, values } = await qst_getAttributoQuestionario(db, questionnaire, compilation) ?? {};
  return attribute && {
    codice: attribute.codice, titolo: attribute.titolo, isNumber: qst_getTipoDatiAttrPerTipoAttr(attribute.tipo_dato) === 'N', values: values!.map(({ descrizione }) => descrizione ?? ''),
  };
}
