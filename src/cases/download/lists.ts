// Asks which cases the user may see. The workflows and the types of attachments come with the answer.
import { storeTypes, typeRecords } from '#attachments/types.ts';
import { step } from '#base/failure.ts';
import { asCode, asFlag, asNumber, asText, listOf, mapOf, needed, orElse, recordOf, type Read } from '#base/reading.ts';
import { callServer, companySince } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';

const workflowRecord = recordOf({
  id_wf_t: needed(asNumber),
  desc: asText,
  whenlog: asNumber,
  righe: listOf(recordOf({ id_wf_r: needed(asNumber), titolo: asText, note: asText, offline: asFlag, ann_ava: asFlag }), 'id_wf_r'),
  link: listOf(recordOf({ id_wf_link: needed(asNumber), id_wf_r_from: asNumber, id_wf_r_to: asNumber, titolo: asText, desc: asText }), 'id_wf_link'),
  /** The ids of the questionnaires that belong to the workflow. */
  questionari: listOf(asNumber),
});

const lists = recordOf({
  /** The ids of all cases, each with letters: I new, M changed since the given time, L read by the user. Many have none. */
  risultato: mapOf(orElse(asCode, '')),
  workflow: listOf(workflowRecord, 'id_wf_t'),
  aree_all: typeRecords,
  aree_all_r: typeRecords,
});

/** Whether the letters of a case say that it is new or has changed. */
export const isNews = (letters: string): boolean => !['', 'L'].includes(letters);

/** Returns the ids of all cases that the user may see, with the letters for what has happened to them since a time. */
export async function idPra_getIdPratiche(db: Sql, company: number, since?: number): Promise<ReadonlyMap<number, string>> {
  const before = await db.select<{ id: number }>(sql`SELECT id_pratica_t AS id FROM pratiche_t WHERE id_ditta = ${company} AND letta > 0`);
  const reply = await callServer(db, 'res/mobile/RestMobile/getPratiche', { aziende: companySince(company, since), prope: 'S' }, 'respratiche', lists);
  if (Object.keys(reply).length === 0) throw unanswered(); // without cases the server leaves out only their list
  const { risultato = {}, workflow = [], aree_all = [], aree_all_r = [] } = reply;
  const cases = new Map(Object.entries(risultato).map(([id, letters]) => [Number(id), letters]));
  const read = [...cases].filter(([, letters]) => letters.includes('L')).map(([id]) => id);
  await step('PRA 11', idPra_settaPraticheLette(db, company, read, before.map(({ id }) => id)));
  await step('PRA 8', db.transaction(async (db) => {
    await storeWorkflows(db, company, workflow);
    await storeTypes(db, 'PRA_T', company, aree_all);
    await storeTypes(db, 'PRA_R', company, aree_all_r);
  }));
  return cases;
}

/**
 * Marks the cases that the user has read, according to the server. A time instead of a mark was set on this device and is not sent yet. A mark that has changed
 * since the request stays, too: `before` are the cases that were read then.
 */
const idPra_settaPraticheLette = (db: Sql, company: number, read: readonly number[], before: readonly number[]): Promise<number> => db.run(sql`
  UPDATE pratiche_t SET letta = id_pratica_t IN ${oneOf(read)}
  WHERE id_ditta = ${company} AND ifnull(letta, 0) <= 1 AND (ifnull(letta, 0) > 0) = (id_pratica_t IN ${oneOf(before)})`);

/** Workflows that the server doesn't name stay, because old cases may follow them. */
async function storeWorkflows(db: Sql, company: number, workflows: readonly Read<typeof workflowRecord>[]): Promise<void> {
  const ids = oneOf(workflows.map(({ id_wf_t }) => id_wf_t));
  const steps = sql`(SELECT id_workflow_r FROM workflow_r WHERE id_workflow_t IN ${ids})`;
  await db.run(sql`DELETE FROM workflow_link WHERE id_wf_r_from IN ${steps} OR id_wf_r_to IN ${steps}`);
  for (const table of [sql`workflow_r`, sql`workflow_t`, sql`workflow_t_quest`]) await db.run(sql`DELETE FROM ${table} WHERE id_workflow_t IN ${ids}`);
  await insert(db, 'workflow_t', workflows.map(({ id_wf_t, desc, whenlog }) => ({ id_workflow_t: id_wf_t, descrizione: desc, id_ditta: company, whenlog })));
  await insert(db, 'workflow_r', workflows.flatMap(({ id_wf_t, righe = [] }) => righe.map(({ id_wf_r, titolo, note, offline = 'N', ann_ava = 'N' }) =>
    ({ id_workflow_r: id_wf_r, id_workflow_t: id_wf_t, titolo, note, offline, sn_annulla_avanza: ann_ava }))));
  await insert(db, 'workflow_link', workflows.flatMap(({ link = [] }) => link.map(({ id_wf_link, id_wf_r_from, id_wf_r_to, titolo, desc }) =>
    ({ id_wf_link, id_wf_r_from, id_wf_r_to, titolo, descrizione: desc }))));
  await insert(db, 'workflow_t_quest', workflows.flatMap(({ id_wf_t, questionari = [] }) =>
    questionari.map((id_questionario) => ({ id_workflow_t: id_wf_t, id_questionario }))));
}
