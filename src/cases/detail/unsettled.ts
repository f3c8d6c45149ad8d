// A case that can't be sent as it is: the server refuses it or no longer lists it, or may have it already. Only the user can say what becomes of it.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { unsent } from '#core/company/unsent.ts';
import { serverTime } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { idImp_inviaPraticheArt } from '#installations/work/upload.ts';
import { ask, chooseRecord } from '#ui/dialogs.ts';
import type { CaseListRow } from '../case.ts';
import { askForCases } from '../download/cases.ts';
import { idPra_getIdPratiche } from '../download/lists.ts';
import { removeCases } from '../download/purge.ts';
import type { CaseRecord } from '../download/record.ts';
import { replaceSteps, stepsOf } from '../upload/replace-steps.ts';
import { rememberId, triedCases } from '../upload/sent-cases.ts';
import type { Refreshed } from './refresh.ts';

/** Asks the user about such a case. The result says whether it has to be brought into line with the server again, or has left the device. */
export async function settle(db: Sql, head: CaseListRow, { online, refusal = '', candidates }: Refreshed): Promise<'again' | 'gone' | undefined> {
  if (candidates) return await identify(head, candidates) ? 'again' : undefined;
  if (!online && !refusal) return undefined;
  const isGone = await isLeftBehind(db, head).catch(() => false);
  if (!isGone && !(refusal && await has(db, head, isChanged))) {
    if (refusal) throw new Failure(refusal); // of a note, which the user can correct or delete
    return undefined;
  }
  const isNew = head.id_pratica_t < 0;
  const question = [isGone && text('mob.Pra_ChangedTooLate'), refusal].filter(Boolean).join('<br>');
  if (await ask(head.titolo ?? '', question, { drop: text(isNew ? 'mob.Pra_Elimina' : 'mob.G_DropChanges'), keep: text('mob.G_Later') }) !== 'drop') return undefined;
  if (!isNew && !isGone) {
    await dropChanges(db, head);
    return 'again';
  }
  await removeCases(db, [{ id: head.id_pratica_t, key: head.id_pra_t_app }]);
  triedCases.forget([head.id_pra_t_app]);
  return 'gone';
}

/** Asks which case of the server a new one is, or whether it is none of them. The result is false if the user doesn't want to say it now. */
async function identify({ id_pra_t_app: key }: CaseListRow, candidates: readonly CaseRecord[]): Promise<boolean> {
  const chosen = await chooseRecord(text('mob.Pra_WhichArrived'), [...candidates, 'none' as const], (one) =>
    (one === 'none' ? text('mob.Pra_NoneArrived') : [one.num, one.titolo].filter(Boolean).join(' ')));
  if (chosen === 'none') triedCases.forget([key]);
  else if (chosen && triedCases.has(key)) rememberId(key, chosen.idPraT); // otherwise a synchronisation has recognised it meanwhile
  return chosen !== undefined;
}

const has = async (db: Sql, { id_pra_t_app }: CaseListRow, condition: Query): Promise<boolean> =>
  (await db.select(sql`SELECT 1 FROM pratiche_t WHERE id_pra_t_app = ${id_pra_t_app} AND ${condition}`)).length > 0;

/** The condition for new cases, and for those whose head or steps were changed here. */
const isChanged = sql`(id_pratica_t < 0 OR id_pra_t_app IN (SELECT id_pra_t_app FROM pratiche_t_log)
  OR id_pratica_t IN (SELECT id_pratica_t FROM pratiche_r WHERE id_pratiche_r IS NULL))`;

/** Whether the office has taken a case away that still has something to send. It fails if the server doesn't say what becomes of the work on it. */
export async function isLeftBehind(db: Sql, head: CaseListRow): Promise<boolean> {
  const hasUnsent = (): Promise<boolean> => has(db, head, sql`id_pratica_t > 0 AND ${unsent.pratiche_t.is}`);
  if (!await hasUnsent() || (await idPra_getIdPratiche(db, head.id_ditta!, serverTime())).has(head.id_pratica_t)) return false;
  await idImp_inviaPraticheArt(db, head.id_ditta!, sql`id_pratica_t = ${head.id_pratica_t}`);
  return hasUnsent();
}

/**
 * Drops what the server has refused of a case: what was changed in its head, which is sent first, or else its steps. Its notes stay, on the step that it has on the
 * server, and so does the work on it.
 */
async function dropChanges(db: Sql, { id_pratica_t: id, id_pra_t_app: key, id_ditta }: CaseListRow): Promise<void> {
  const { records: [record] } = await askForCases(db, id_ditta!, [id]);
  const active = record?.righe?.at(-1);
  await db.transaction(async (db) => {
    const edits = await db.run(sql`DELETE FROM pratiche_t_log WHERE id_pra_t_app = ${key}`);
    if (active && edits === 0) await replaceSteps(db, id, await stepsOf(db, id), active);
    await db.run(sql`UPDATE pratiche_t SET last_update = 0 WHERE id_pra_t_app = ${key}`); // so that a download brings the rest of the case, although nothing has changed there
  });
}
