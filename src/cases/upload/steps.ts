import { callServer } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { StepRecord } from '../download/rules/rows.ts';
import { noteRecord, waitingNotes } from './notes.ts';
import { replaceSteps, stepsOf } from './replace-steps.ts';

/** Sends the steps of a case that were made without a connection, with all its unsent notes. The server answers with the active step. */
export async function idPra_inviaPraModificate(db: Sql, { id_pratica_t, id_ditta }: Pick<PraticheTRow, 'id_pratica_t' | 'id_ditta'>): Promise<void> {
  const steps = await stepsOf(db, id_pratica_t);
  const made = steps.filter(({ id_pratiche_r }) => !id_pratiche_r);
  if (made.length === 0) return;
  const notes = await waitingNotes(db, sql`id_pratica_t = ${id_pratica_t}`);
  const { risultato: active } = await callServer<{ risultato: StepRecord }>(db, 'res/mobile/RestMobile/getSyncPratiche', {
    aziende: String(id_ditta), righePra: made.map((step) => Object.fromEntries(Object.entries(step).filter(([, value]) => value))), notePra: notes.map(noteRecord),
  }, 'respratiche');
  if (!active?.idR) throw unanswered();
  await db.transaction(async (db) => {
    // a note that the user has changed since is sent again
    await db.runMany('DELETE FROM pratiche_note WHERE id_app_note = ? AND data_insert IS ?', notes.map(({ id_app_note, data_insert }) => [id_app_note, data_insert]));
    await replaceSteps(db, id_pratica_t, steps, active);
  });
}
