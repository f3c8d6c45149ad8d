// Downloads the questionnaires that can be filled in.
import { md5 } from 'js-md5';
import { storeTypes, typeRecords } from '#attachments/types.ts';
import { Failure, worded } from '#base/failure.ts';
import { asNumber, listOf, recordOf } from '#base/reading.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { unsent } from '#core/company/unsent.ts';
import { callServer } from '#core/server/calls.ts';
import { connectionAdvice, type ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { QuestionariRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { setAsideChanged } from './former-questions.ts';
import { openForms } from './in-use.ts';
import {
  attributeRecords, attributeRow, choiceRows, questionnaireRecords, questionnaireRow, questionRows, valueRows, type AttributeRecord, type QuestionnaireRecord,
} from './rules/definitions.ts';

const reply = recordOf({ risultato: questionnaireRecords, aree_all: typeRecords, array_cfg_tab: attributeRecords });

interface Last {
  /** The digest of what the last reply said. The same is not stored again. */
  readonly digest: string;
  /** The questionnaires that the server offers. Others are only on the device because they were filled in and are not sent yet. */
  readonly offered: readonly number[];
}

/** What a company got with its last download. */
export const lastDownload = (company: number) => stored<Last | null>(`questionnaires_${company}`, null);

/** Words the failures of a call: one tag if the server refuses it, and another one if it fails. Without an answer the connection is to blame. */
export const unavailable = (refused: string, failed: string) => (error: ServerError): never => {
  if (error.status === 0) throw new Failure(connectionAdvice(), { cause: error });
  throw new Failure(`${text('mob.G_ImpCaricareDatiRiprovare')}\n(${error.refused ? refused : failed} - ${error.message})`, { cause: error });
};

/** Downloads all questionnaires of a company with their questions, and the types of attachments that they can have. */
export async function qst_syncQuestionariPerDitta(db: Sql, company: number): Promise<void> {
  const sent = await callServer(db, 'res/mobile/Questionari/getQuestionari', { aziende: company }, 'quest', reply).catch(unavailable('QSTN - 1', 'QSTN - 0'));
  const { risultato, aree_all, array_cfg_tab } = sent;
  if (aree_all) await storeTypes(db, 'QUEST', company, aree_all).catch(worded((reason) => `${text('mob.G_ImpCaricareDatiRiprovare')}\n(QSTN - 4 - ${reason})`));
  const last = lastDownload(company);
  const digest = md5(JSON.stringify(sent));
  const [known] = await db.select<{ count: number }>(sql`SELECT count(*) AS count FROM questionari WHERE id_ditta = ${company}`);
  if (digest === last.value?.digest && known!.count === risultato?.length) return;
  const inUse = await db.transaction(async (db) => {
    const inUse = risultato && await storeQuestionnaires(db, company, risultato);
    if (array_cfg_tab) await storeAttributes(db, company, array_cfg_tab);
    await db.run(sql`
      DELETE FROM cfg_tab WHERE id_ditta = ${company} AND id_cfg_tab_def <> 'OPER'
      AND id_cfg_tab_def NOT IN (SELECT id_cfg_tab_def FROM attr_questionari WHERE id_ditta = ${company} AND ifnull(id_cfg_tab_def, '') <> '')`);
    return inUse;
  }).catch(worded((reason) => `${text('mob.G_ImpCaricareDatiRiprovare')}\n(QSTN - 3 - ${reason})`));
  const offered = risultato?.map(({ id_questionario }) => id_questionario) ?? last.value?.offered ?? [];
  last.value = { digest: inUse?.length ? '' : digest, offered }; // those in use are stored another time
}

/** The questionnaires on the device that are being filled in, and those that the server no longer has, but not yet all answers to them. */
async function questionnairesInUse(db: Sql, company: number, sent: readonly QuestionnaireRecord[]): Promise<number[]> {
  const [open, offered] = [[...openForms].map(({ questionnaire }) => questionnaire), sent.map(({ id_questionario }) => id_questionario)].map(oneOf);
  const found = await db.select<QuestionariRow>(sql`
    SELECT id_questionario FROM questionari WHERE id_ditta = ${company} AND (id_questionario IN ${open!}
      OR id_questionario NOT IN ${offered!} AND id_questionario IN (SELECT id_questionario FROM quest_compila WHERE ${unsent.quest_compila.is}))`);
  return found.map(({ id_questionario }) => id_questionario);
}

/** Stores questionnaires, and deletes those that the server no longer has. Those in use stay as they are, because the answers to choose from may be gone or have other ids. Their ids are returned. */
async function storeQuestionnaires(db: Sql, company: number, sent: readonly QuestionnaireRecord[]): Promise<readonly number[]> {
  const kept = await questionnairesInUse(db, company, sent);
  const inUse = [...kept, ...await setAsideChanged(db, sent.filter(({ id_questionario }) => !kept.includes(id_questionario)))];
  const records = sent.filter(({ id_questionario }) => !inUse.includes(id_questionario));
  const replaced = sql`SELECT id_questionario FROM questionari WHERE id_ditta = ${company} AND id_questionario NOT IN ${oneOf(inUse)}`;
  await db.run(sql`DELETE FROM quest_scelte WHERE id_domanda > 0 AND id_domanda IN (SELECT id_domanda FROM quest_domande WHERE id_questionario IN (${replaced}))`);
  await db.run(sql`DELETE FROM quest_domande WHERE id_domanda > 0 AND id_questionario IN (${replaced})`);
  await db.run(sql`DELETE FROM questionari WHERE id_ditta = ${company} AND id_questionario IN (${replaced})`);
  await insert(db, 'questionari', records.map((record) => questionnaireRow(company, record)));
  await insert(db, 'quest_domande', records.flatMap(questionRows));
  await insert(db, 'quest_scelte', records.flatMap(choiceRows));
  const withWorkflows = sent.filter(({ workflow }) => workflow);
  await db.run(sql`DELETE FROM workflow_t_quest WHERE id_questionario IN ${oneOf(withWorkflows.map(({ id_questionario }) => id_questionario))}`);
  await insert(db, 'workflow_t_quest', withWorkflows.flatMap(({ id_questionario, workflow }) => workflow!.map((id_workflow_t) => ({ id_workflow_t, id_questionario }))));
  return inUse;
}

/** An attribute stays while a questionnaire that has to be sent needs it. */
async function storeAttributes(db: Sql, company: number, records: readonly AttributeRecord[]): Promise<void> {
  const asked = sql`
    SELECT id_attr_cfg FROM questionari WHERE id_ditta = ${company} AND id_attr_cfg IS NOT NULL
    UNION SELECT id_attr_cfg FROM quest_compila_attr WHERE id_quest_compila IN (SELECT id_quest_compila FROM quest_compila WHERE ${unsent.quest_compila.is})`;
  const sent = oneOf(records.map(({ id_attr_cfg }) => id_attr_cfg));
  await db.run(sql`DELETE FROM attr_questionari WHERE id_ditta = ${company} AND (id_attr_cfg IN ${sent} OR id_attr_cfg NOT IN (${asked}))`);
  await insert(db, 'attr_questionari', records.map((record) => attributeRow(company, record)));
  const tables = new Map(records.flatMap((record) => (record.id_cfg_tab_def && record.cfg_tab?.length ? [[record.id_cfg_tab_def, record] as const] : []))); // two attributes can share a table
  await db.run(sql`DELETE FROM cfg_tab WHERE id_ditta = ${company} AND id_cfg_tab_def IN ${oneOf([...tables.keys()])}`);
  await insert(db, 'cfg_tab', [...tables.values()].flatMap((record) => valueRows(company, record)));
}

/** Asks which questionnaires a case still needs. */
export async function qst_getQuestNonCompilatiPratica(db: Sql, company: number, id: number): Promise<void> {
  const { risultato = [] } = await callServer(
    db, 'res/mobile/Questionari/getQuestNonCompilatiPratica', { aziende: company, id_pratica: id }, 'quest', recordOf({ risultato: listOf(asNumber) }))
    .catch(unavailable('QPNC - 1', 'QPNC - 0'));
  await db.transaction(async (db) => {
    await db.run(sql`DELETE FROM pratica_quest WHERE id_pratica = ${id} AND id_quest_compila IS NULL`);
    await db.run(sql`
      INSERT INTO pratica_quest (id_pratica, id_questionario) SELECT DISTINCT ${id}, value FROM json_each(${JSON.stringify(risultato)})
      WHERE value NOT IN (SELECT id_questionario FROM pratica_quest WHERE id_pratica = ${id})`);
  }).catch(worded((reason) => `${text('mob.G_ImpossibileCaricareDati')}\n(QPNC - 2 - ${reason})`));
}
