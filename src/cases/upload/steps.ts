import { recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { unanswered, type ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheRRow, PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { tell } from '#ui/dialogs.ts';
import type { CaseKey } from '../case.ts';
import { stepRecord, type StepRecord } from '../download/record.ts';
import { idPra_salvaNotaPratica } from '../edit/save-note.ts';
import { historyIfTold, isStep } from '../history.ts';
import { contentOf, triedNotes } from '../unsent-notes.ts';
import { idPra_inviaNoteMod, isDeleted, noteRecord, waitingNotes, type WaitingNote } from './notes.ts';
import { replaceSteps, stepsOf } from './replace-steps.ts';

/**
 * Sends the steps of a case that were made without a connection, with their notes. The notes of the step before go first. The server answers with the active step. What
 * the user has written with a step that it has left out becomes a note. If the case is not where he has taken it, he is told so.
 */
export async function idPra_inviaPraModificate(db: Sql, { id_pratica_t, id_ditta, numero, titolo }: PraticheTRow): Promise<void> {
  const steps = await stepsOf(db, id_pratica_t);
  const made = steps.filter(({ id_pratiche_r }) => !id_pratiche_r);
  if (made.length === 0) return;
  await idPra_inviaNoteMod(db, id_ditta!, sql`id_pratica_t = ${id_pratica_t} AND tp_mod <> 'C'`); // what is refused follows on the step that is active then
  const waiting = await waitingNotes(db, sql`id_pratica_t = ${id_pratica_t} AND id_pratiche_r IS NULL`);
  const notes = waiting.filter((note) => !isDeleted(note) && !triedNotes.has(note.id_app_note)); // the server may have the others: they follow on the active step
  const attempts = notes.map((note) => [note.id_app_note, { sent: note.data_insert, content: contentOf(note) }] as const);
  await triedNotes.sending(attempts, async () => {
    const { active, sent } = await send(db, id_ditta!, made, notes).catch((error: ServerError) => {
      if (!error.refused || notes.length === 0) throw error;
      return send(db, id_ditta!, made, []); // a note may be the reason: they follow one by one, on the step that is active then
    });
    const hasOwnText = ({ note }: PraticheRRow): boolean => Boolean(note?.trim()) && note!.trim() !== active.note?.trim();
    const isElsewhere = (step: PraticheRRow): boolean => step === made.at(-1) && step.id_workflow_r !== active.idWkR;
    const leftOut = await leftOutOf(db, { id_pratica_t, id_ditta }, made.filter((step) => hasOwnText(step) || isElsewhere(step)));
    await db.transaction(async (db) => {
      await db.runMany(
        'DELETE FROM pratiche_note WHERE id_app_note = ? AND data_insert IS ? AND tp_mod IS ?',
        sent.map(({ id_app_note, data_insert, tp_mod }) => [id_app_note, data_insert, tp_mod]));
      await replaceSteps(db, id_pratica_t, steps, active);
      for (const { note, dt_incarico } of leftOut.filter(hasOwnText)) await idPra_salvaNotaPratica(db, { id_pratica_t }, { note: note!, pubblica: 'N', data_ini: dt_incarico });
    });
    if (leftOut.some(isElsewhere)) void tell(`${numero} ${titolo}: ${text('mob.Pra_MovedMeanwhile')}`);
  });
  const later = await waitingNotes(db, sql`id_pratica_t = ${id_pratica_t}`);
  triedNotes.note(attempts.filter(([key]) => later.some(({ id_app_note }) => id_app_note === key))); // the user has changed these while they were being sent
}

async function send(db: Sql, company: number, steps: readonly PraticheRRow[], sent: readonly WaitingNote[]): Promise<{ active: StepRecord; sent: readonly WaitingNote[] }> {
  const { risultato: active } = await callServer(db, 'res/mobile/RestMobile/getSyncPratiche', {
    aziende: String(company), righePra: steps.map((step) => Object.fromEntries(Object.entries(step).filter(([, value]) => value))), notePra: sent.map(noteRecord),
  }, 'respratiche', recordOf({ risultato: stepRecord }));
  if (!active) throw unanswered();
  return { active, sent };
}

/**
 * Those of these steps that the server doesn't have: it leaves a step out if others have moved the case meanwhile. Its history tells which ones it has taken, perhaps
 * earlier, when the answer was lost. If it refuses to tell, a text that comes twice is better than none.
 */
async function leftOutOf(db: Sql, one: CaseKey, steps: readonly PraticheRRow[]): Promise<PraticheRRow[]> {
  if (steps.length === 0) return [];
  const history = await historyIfTold(db, one);
  const taken = history.flatMap(({ area, dt_ini }) => (isStep(area) && dt_ini ? dt_ini : []));
  return steps.filter(({ dt_incarico }) => !taken.some((time) => Math.abs(time - dt_incarico) < 1000)); // many servers keep whole seconds
}
