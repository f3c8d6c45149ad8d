import { combined } from '#base/changes.ts';
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { PraticheNoteRow, PraticheRRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { isActiveStep } from '../active-step.ts';
import type { CaseStep } from '../case.ts';
import { currentId } from '../current-id.ts';
import { contentOf, editedNotes, triedNotes } from '../unsent-notes.ts';

const failed = worded((reason) => `${text('mob.Pra_ErroreSalvataggioNota')} (2 - ${reason})`);

/** The step that the user sees. */
type ShownStep = Pick<CaseStep, 'id_pratica_t'>;

interface Entry {
  readonly note: string;
  readonly pubblica: 'S' | 'N';
  /** When a new one was written, if this is not now. */
  readonly data_ini?: number;
}

/**
 * Writes a note on a step, or changes one. It waits until it is sent.
 * A download may have replaced the step while the user was writing. Then the note belongs to the step that the case has now.
 */
export const idPra_salvaNotaPratica = (
  db: Sql, shown: ShownStep, entry: Entry, changed?: PraticheNoteRow,
): Promise<void> => db.transaction(async (db) => {
  const now = Date.now();
  const there = changed && await noteNow(db, shown, changed);
  if (there) {
    const content = combined(contentOf(entry), contentOf(there), [contentOf(changed!)]); // a download may have brought a correction while the user was writing
    await insert(db, 'pratiche_note', [{ ...there, ...content, data_insert: now, tp_mod: 'M' }], 'OR REPLACE');
    await editedNotes.note(db, { ...there, whenlog: there.data_insert }, { ...content, whenlog: now });
    return;
  }
  const step = await stepNow(db, shown);
  const author = Number(setting('id_utente'));
  await insert(db, 'pratiche_note', [{
    ...entry, data_ini: await freeTime(db, author, entry.data_ini ?? now), id_pratica_r: step.id_pratiche_r, id_pra_r_app: step.id_pra_r_app, data_insert: now, tp_mod: 'I',
    id_utente: author, rag_soc_utente: `${setting('cognomeUtente')} ${setting('nomeUtente')}`.trim(),
  }]);
}).catch(failed);

/** The step that the case has now. It fails if the case is no longer here. */
async function stepNow(db: Sql, { id_pratica_t }: ShownStep): Promise<PraticheRRow> {
  const [step] = await db.select<PraticheRRow>(sql`
    SELECT * FROM pratiche_r WHERE id_pratica_t = ${currentId(id_pratica_t)} ORDER BY ${isActiveStep} DESC, id_pra_r_app DESC LIMIT 1`);
  if (!step) throw new Failure(text('mob.Pra_PraticaNonTrovata'));
  return step;
}

/** A time that no other note of its author has: by these two the server's copy is recognised. Many servers keep only whole seconds. */
async function freeTime(db: Sql, author: number, wanted: number): Promise<number> {
  const second = wanted - wanted % 1000;
  const taken = await db.select(sql`SELECT 1 FROM pratiche_note WHERE id_utente = ${author} AND data_ini = ${second}`);
  return taken.length > 0 ? freeTime(db, author, second + 1000) : second;
}

/** Deletes a note of a step. One that the server may have is only hidden until the server has deleted it, too. */
export const idPra_eliminaNotaPra = (db: Sql, note: PraticheNoteRow, shown: ShownStep): Promise<void> => db.transaction(async (db) => {
  const there = await noteNow(db, shown, note);
  if (!there) return;
  const { id_app_note, id_pratica_note } = there;
  if (id_pratica_note || triedNotes.has(id_app_note)) await insert(db, 'pratiche_note', [{ ...there, tp_mod: 'C' }], 'OR REPLACE');
  else await db.run(sql`DELETE FROM pratiche_note WHERE id_app_note = ${id_app_note}`);
}).catch(failed);

/**
 * Finds a note as it is now. A download stores it anew, and one that was not sent before is then known by its author and time. If others have taken the case to another
 * step meanwhile, the note moves there so that it can be sent. Most servers leave it out of the download then, and it comes back as it was opened.
 */
async function noteNow(db: Sql, shown: ShownStep, opened: PraticheNoteRow): Promise<PraticheNoteRow | undefined> {
  const { id_app_note, id_pratica_note, id_utente, data_ini } = opened;
  const isCopy = id_pratica_note ? sql`id_pratica_note = ${id_pratica_note}` : sql`id_utente = ${id_utente} AND data_ini = ${data_ini}`;
  const [stored] = await db.select<PraticheNoteRow>(sql`
    SELECT * FROM pratiche_note WHERE id_app_note = ${id_app_note} OR ${isCopy} ORDER BY id_app_note = ${id_app_note} DESC LIMIT 1`);
  if (stored?.id_pra_r_app) return stored; // its step is still here
  const { id_pratiche_r: id_pratica_r, id_pra_r_app } = await stepNow(db, shown);
  if (stored) return { ...stored, id_pratica_r, id_pra_r_app };
  if (id_pratica_r === opened.id_pratica_r) return undefined; // the office has deleted it
  triedNotes.note([[id_app_note, { sent: opened.data_insert, content: contentOf(opened) }]]); // the server has it, perhaps by an id that is not known here
  return { ...opened, id_pratica_r, id_pra_r_app };
}
