import { callServer } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { PraticheRRow, PraticheTRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { stepRow, type StepRecord } from '../download/rules/rows.ts';
import { noteRecord, waitingNotes } from './notes.ts';

/** Sends the steps of a case that were made without a connection, with all its unsent notes. The server answers with the active step, which replaces them. */
export async function idPra_inviaPraModificate(db: Sql, { id_pratica_t, id_ditta }: PraticheTRow): Promise<void> {
  const steps = await db.select<PraticheRRow>(sql`SELECT * FROM pratiche_r WHERE id_pratica_t = ${id_pratica_t} ORDER BY progressivo, id_pra_r_app`);
  const made = steps.filter(({ id_pratiche_r }) => !id_pratiche_r);
  if (made.length === 0) return;
  const notes = await waitingNotes(db, sql`id_pratica_t = ${id_pratica_t}`);
  const { risultato: active } = await callServer<{ risultato: StepRecord }>(db, 'res/mobile/RestMobile/getSyncPratiche', {
    aziende: String(id_ditta), righePra: made.map((step) => Object.fromEntries(Object.entries(step).filter(([, value]) => value))), notePra: notes.map(noteRecord),
  }, 'respratiche');
  if (!active?.idR) throw unanswered();
  await db.transaction(async (db) => {
    const sent = oneOf(steps.map(({ id_pra_r_app }) => id_pra_r_app));
    await db.runMany('DELETE FROM pratiche_note WHERE id_app_note = ? AND data_insert IS ?', notes.map(({ id_app_note, data_insert }) => [id_app_note, data_insert]));
    await db.run(sql`DELETE FROM pratiche_note WHERE ifnull(tp_mod, '') = '' AND id_pra_r_app IN ${sent}`);
    await db.run(sql`DELETE FROM pratiche_r WHERE id_pra_r_app IN ${sent}`);
    // the user may have gone on meanwhile, or changed a note: this is sent the next time
    const [later] = await db.select(sql`SELECT 1 FROM pratiche_r WHERE id_pratica_t = ${id_pratica_t}`);
    await insert(db, 'pratiche_r', [{ ...stepRow(id_pratica_t, active), ...(later ? { stato: 'C' } : {}) }]);
    await db.run(sql`
      UPDATE pratiche_note SET id_pratica_r = ${active.idR}, id_pra_r_app = (SELECT max(id_pra_r_app) FROM pratiche_r WHERE id_pratiche_r = ${active.idR})
      WHERE id_pra_r_app IN ${sent}`);
  });
}
