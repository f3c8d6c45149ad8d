// Sends filled-in questionnaires with their attachments.
import { all_uploadAllegatoGenerico } from '#attachments/upload.ts';
import { noonOf } from '#base/dates.ts';
import { Failure, worded } from '#base/failure.ts';
import { asNumber, asText, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { QuestCompilaRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { mimeTypeOf } from '#device/file-types.ts';
import { dataFolder } from '#device/files.ts';
import { unavailable } from './download.ts';
import { pathOf } from './files.ts';
import { sendingOnce, triedCompilations, triedFiles } from './in-use.ts';
import { canBePrinted, qst_getAllegatiQuestCompila, type CompilationAttachment } from './questionnaires.ts';
import { qst_getTipoDatiAttrPerTipoAttr } from './rules/storage-kind.ts';
import { qst_checkPdfFirmatoPerCompilazione } from './signed.ts';
import { unfinished } from './unfinished.ts';

/** A filled-in questionnaire with its company and its case. */
interface Compilation extends QuestCompilaRow { readonly company: number; readonly wantsSignature: 0 | 1; readonly hasQuestions: 0 | 1; readonly id_pratica: number | null }

/** Sends a questionnaire, unless the server already has it, and then the attachments that it doesn't have. */
export const qst_inviaQuestionarioCompilato = (db: Sql, id: number): Promise<void> => sendingOnce(id, async () => {
  const [compilation] = await db.select<Compilation>(sql`
    SELECT c.*, q.id_ditta AS company, ifnull(q.firma, '') <> '' AND ${canBePrinted} AS wantsSignature, p.id_pratica,
      EXISTS (SELECT 1 FROM quest_domande d JOIN quest_scelte s ON s.id_domanda = d.id_domanda WHERE d.id_questionario = c.id_questionario) AS hasQuestions
    FROM quest_compila c JOIN questionari q ON q.id_questionario = c.id_questionario LEFT JOIN pratica_quest p ON p.id_quest_compila = c.id_quest_compila
    WHERE c.id_quest_compila = ${id}`);
  if (!compilation) throw new Failure(`SENDQST 4 - ${text('mob.Qst_QuestNonTrovato')} - id : ${id}`);
  const known = compilation.id_comp_mrv ?? await register(db, compilation);
  const problems = await qst_uploadAllegatiQuestionario(db, compilation, known);
  if (problems.length > 0) throw new Failure([text('mob.Qst_ErroreCaricamentoAllegati'), ...problems].join('\n'));
});

const reply = recordOf({ risultato: recordOf({ msg_risp: asText, id_comp_qst: asNumber }) });

/** Sends the answers, and returns the id that the server gives them. */
async function register(db: Sql, compilation: Compilation): Promise<number> {
  const { id_quest_compila: id, company, wantsSignature, hasQuestions, id_questionario, id_soggetto, id_pratica, dt_compilazione, dt_lavorazione, note, note_lavorazione } = compilation;
  if (unfinished(id_questionario!, id).value) throw new Failure(text('mob.Qst_Unfinished')); // once it is sent, nobody can correct it any more
  if (wantsSignature) await qst_checkPdfFirmatoPerCompilazione(db, compilation);
  const risposte = await db.select<{ note: string | null }>(sql`SELECT id_quest_compila_r, id_quest_compila, abs(id_scelta) AS id_scelta, note FROM quest_compila_r WHERE id_quest_compila = ${id}`);
  if (hasQuestions && risposte.length === 0) throw new Failure(`SENDQST 1 - ${text('mob.Qst_QuestNonTrovato')} - id : ${id}`);
  const values = await attributeValues(db, id, company);
  const given = Object.entries({
    id_soggetto, id_pratica_t: id_pratica, note, note_lavorazione, dt_lavorazione: dt_lavorazione && noonOf(dt_lavorazione), attr_cfg: values.join(),
  }).filter(([, value]) => value);
  return triedCompilations.sending(id, dt_compilazione!, async (dt_compilazione) => {
    const { risultato } = await callServer(db, 'res/mobile/Questionari/compilaQuestionario', {
      aziende: company, id_questionario, dt_compilazione, ...Object.fromEntries(given), risposte: risposte.map(({ note, ...answer }) => ({ ...answer, ...(note && { note }) })),
    }, 'quest', reply).catch(unavailable('SENDQST - 2', 'SENDQST - 4'));
    const { msg_risp, id_comp_qst } = risultato ?? {};
    if (msg_risp && msg_risp.trim() !== 'OK') throw new Failure(msg_risp);
    if (!id_comp_qst) throw new Failure(text('mob.G_NessunDatoRicevuto'), { cause: unanswered() });
    await db.run(sql`UPDATE quest_compila SET id_comp_mrv = ${id_comp_qst} WHERE id_quest_compila = ${id}`).catch(worded((reason) => `SENDQST 3 - ${reason} - id : ${id}`));
    return id_comp_qst;
  });
}

interface StoredValue { readonly tipo_dato: string; readonly id_cfg_tab: number | null; readonly valore_c: string | null; readonly valore_n: number | null; readonly valore_d: number | null }

async function attributeValues(db: Sql, id: number, company: number): Promise<(string | number | null)[]> {
  const values = await db.select<StoredValue>(sql`
    SELECT v.*, tipo_dato FROM quest_compila_attr v JOIN attr_questionari a ON a.id_attr_cfg = v.id_attr_cfg AND a.id_ditta = ${company} WHERE id_quest_compila = ${id}`);
  return values.map(({ tipo_dato, id_cfg_tab, valore_c, valore_n, valore_d }) =>
    ({ A: id_cfg_tab, C: valore_c, N: valore_n, D: valore_d })[qst_getTipoDatiAttrPerTipoAttr(tipo_dato)]);
}

/** Sends the attachments that the server doesn't have. The result says what went wrong. */
async function qst_uploadAllegatiQuestionario(db: Sql, { id_quest_compila, company }: Compilation, id_qst_compila: number): Promise<string[]> {
  const problems: string[] = [];
  for (const attachment of await qst_getAllegatiQuestCompila(db, id_quest_compila)) {
    if (attachment.inviato === 'S') continue;
    await upload(db, attachment, company, id_qst_compila).catch(({ message }: Error) => problems.push(`${attachment.nome_file} : ${message}`));
  }
  return problems;
}

/** Whether an attachment is still what was sent. The user may have changed it meanwhile. */
const isUnchanged = ({ id_quest_compila_all, nome_file, descrizione }: CompilationAttachment): Query =>
  sql`id_quest_compila_all = ${id_quest_compila_all} AND nome_file IS ${nome_file} AND descrizione IS ${descrizione}`;

async function upload(db: Sql, attachment: CompilationAttachment, company: number, id_qst_compila: number): Promise<void> {
  const { nome_file, descrizione, id_tipo_allegato } = attachment;
  const name = nome_file!;
  const content = await dataFolder.file(pathOf(attachment));
  await triedFiles.sending(attachment.id_quest_compila_all, name, async () => {
    const answer = await all_uploadAllegatoGenerico(db, 'Questionari/uploadAllegatoQuestionario', { id_qst_compila }, {
      company, content, name, description: descrizione, type: id_tipo_allegato, mimeType: mimeTypeOf(name),
    });
    if (answer !== 'OK') throw new Failure(answer);
    await db.run(sql`UPDATE quest_compila_all SET inviato = 'S' WHERE ${isUnchanged(attachment)}`);
  });
}
