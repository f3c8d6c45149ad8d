import { combined } from '#base/changes.ts';
import { asNumber, listOf, needed, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { refusalOf } from '#core/server/refusal.ts';
import { ServerError, unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { PraticheNoteRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { askForCases } from '../download/cases.ts';
import type { NoteRecord } from '../download/record.ts';
import { historyIfTold, type StepHistoryEntry } from '../history.ts';
import { contentOf, editedNotes, triedNotes, type EditedNote } from '../unsent-notes.ts';
import { sendBatches } from './batches.ts';

/** A note that waits to be sent, with its case and the server's id of its step. This is null while only the device knows the step. */
export type WaitingNote = EditedNote & { readonly id_pratica_t: number; readonly id_pratiche_r: number | null };

/** Whether the user has deleted a note. Until the server knows, `tp_mod` is C for a deleted note, I for a new one and M for one that was changed. */
export const isDeleted = ({ tp_mod }: PraticheNoteRow): boolean => tp_mod === 'C';

/** Reads the unsent notes of some cases: `waitingNotes(db, sql`id_pratica_t = ${id}`)`. */
export const waitingNotes = (db: Sql, cases: Query): Promise<WaitingNote[]> => db.select(sql`
  SELECT n.*, data_insert AS whenlog, r.id_pratica_t, r.id_pratiche_r
  FROM pratiche_note n JOIN pratiche_r r ON r.id_pratiche_r = n.id_pratica_r OR (n.id_pratica_r IS NULL AND r.id_pra_r_app = n.id_pra_r_app)
  WHERE ifnull(tp_mod, '') <> '' AND ${cases} ORDER BY n.id_app_note`);

/** A note as the server takes it. An empty id means a new note, and a negative one a note that was deleted. */
export function noteRecord(one: WaitingNote): object {
  const { id_pratica_note, id_app_note, id_pratiche_r, id_pra_r_app, data_ini, note, pubblica } = one;
  const id_pra_note = !id_pratica_note ? '' : isDeleted(one) ? -id_pratica_note : id_pratica_note;
  return { id_pra_note, id_app_note, id_pra_r: id_pratiche_r ?? '', id_pra_r_app, dt_ini: data_ini, note, pub: pubblica === 'S' };
}

/** Sends the unsent notes of some cases of a company, and returns the reason for each one that the server refuses. */
export async function idPra_inviaNoteMod(db: Sql, company: number, cases: Query): Promise<string[]> {
  const notes = (await waitingNotes(db, cases)).filter(({ id_pratiche_r }) => id_pratiche_r);
  return sendBatches({
    items: notes, size: 20, nameOf: ({ note }) => note ?? '',
    async send(batch) {
      const these = sql`id_app_note IN ${oneOf(batch.map(({ id_app_note }) => id_app_note))}`;
      await takeChanges(db, these, await askForSent(db, company, batch));
      const open = await waitingNotes(db, these);
      const attempts = open.map((note) => [note.id_app_note, { sent: note.data_insert, content: contentOf(note) }] as const);
      if (open.length > 0) await triedNotes.sending(attempts, () => send(db, company, open)).catch((error) => keepRefused(db, open, error));
    },
  });
}

/** What the server has of notes that were sent before, by their ids here. It is undefined if the server has deleted a note, or has never had it. */
type There = ReadonlyMap<number, NoteRecord | undefined>;

/** Asks the server for the notes that were sent before. Of those that are deleted here only the id there matters. */
async function askForSent(db: Sql, company: number, notes: readonly WaitingNote[]): Promise<There> {
  const there = new Map<number, NoteRecord | undefined>();
  const sent = notes.filter((note) => (note.id_pratica_note ? !isDeleted(note) : triedNotes.has(note.id_app_note)));
  if (sent.length === 0) return there;
  const cases = [...new Set(sent.map(({ id_pratica_t }) => id_pratica_t))];
  const { records } = await askForCases(db, company, cases);
  for (const id_pratica_t of cases) {
    const ofCase = sent.filter((note) => note.id_pratica_t === id_pratica_t);
    const steps = records.find(({ idPraT }) => idPraT === id_pratica_t)?.righe ?? [];
    const active = steps.flatMap(({ praNote = [] }) => praNote); // many servers leave out the notes of earlier steps, but the history has them
    const history = ofCase.every((note) => copyOf(note, active)) ? [] : await historyIfTold(db, { id_pratica_t, id_ditta: company });
    for (const note of ofCase) {
      const copy = copyOf(note, [...active, ...history.flatMap(noteIn)]);
      if (copy || history.length > 0) there.set(note.id_app_note, copy);
    }
  }
  return there;
}

/** The server's copy of a note. Only a new one without an answer is known by its author and time: others can be the same in these. */
const copyOf = ({ id_pratica_note: id, id_utente, data_ini }: WaitingNote, there: readonly NoteRecord[]): NoteRecord | undefined =>
  there.find(({ id_pra_note, id_ute, dt_ini }) => (id ? id_pra_note === id : id_ute === id_utente && dt_ini === data_ini));

const noteIn = ({ area, id_pas, dt_ini, desc, pub, id_ute_ato }: StepHistoryEntry): NoteRecord[] =>
  (area === 'N' && id_pas ? [{ id_pra_note: id_pas, dt_ini, note: desc, pub, id_ute: id_ute_ato }] : []);

/** Stores what the office has made of notes that were sent before. */
async function takeChanges(db: Sql, these: Query, there: There): Promise<void> {
  await db.transaction(async (db) => {
    for (const note of await waitingNotes(db, these)) {
      const copy = there.get(note.id_app_note);
      if (copy) await takeCorrections(db, note, copy);
      else if (note.id_pratica_note ? there.has(note.id_app_note) : isDeleted(note)) await takeDeletion(db, note);
    }
  });
  triedNotes.forget([...there.keys()]);
}

/** Puts what the user has changed on top of what the server has. If the server has it already, the note doesn't wait any more. */
async function takeCorrections(db: Sql, note: WaitingNote, copy: NoteRecord): Promise<void> {
  const { id_app_note: key, tp_mod } = note;
  const there = contentOf({ note: copy.note ?? null, pubblica: copy.pub ?? null });
  const before = editedNotes.before(note);
  const content = combined(contentOf(note), there, [triedNotes.attempt(key)?.content, before && contentOf({ ...note, ...before })]);
  const hasArrived = JSON.stringify(content) === JSON.stringify(there) && !isDeleted(note);
  await update(db, 'pratiche_note', { ...content, id_pratica_note: copy.id_pra_note, tp_mod: hasArrived ? null : tp_mod }, sql`id_app_note = ${key}`);
  await editedNotes.set(db, note, hasArrived ? undefined : there);
}

/** The server doesn't have a note, or not any more. If the user has changed it since it was sent, it becomes a new one, unless he has deleted it, too. */
const takeDeletion = (db: Sql, note: WaitingNote): Promise<unknown> => db.run(isDeleted(note) || triedNotes.attempt(note.id_app_note)?.sent === note.data_insert
  ? sql`DELETE FROM pratiche_note WHERE id_app_note = ${note.id_app_note}`
  : sql`UPDATE pratiche_note SET id_pratica_note = NULL WHERE id_app_note = ${note.id_app_note}`);

/**
 * A note that the server refuses to delete is shown again. Otherwise the case would wait for it for good, and nobody could see why. What the user has changed of it
 * before he deleted it still has to be sent.
 */
async function keepRefused(db: Sql, [note, ...others]: readonly WaitingNote[], error: unknown): Promise<never> {
  if (isDeleted(note!) && others.length === 0 && refusalOf(error) !== undefined) {
    await db.run(sql`UPDATE pratiche_note SET tp_mod = ${editedNotes.before(note!) ? 'M' : null} WHERE id_app_note = ${note!.id_app_note}`);
  }
  throw error;
}

/** The server's ids of notes, which are negative for those that were deleted, with the ids here. */
const sentNotes = recordOf({ res: listOf(recordOf({ id_nota_pra: needed(asNumber), id_app_note: needed(asNumber) }), 'id_nota_pra') });

async function send(db: Sql, company: number, notes: readonly WaitingNote[]): Promise<void> {
  const { res } = await callServer(db, 'res/mobile/RestMobile/syncNotaPra', { aziende: String(company), nota: notes.map(noteRecord) }, 'respratiche', sentNotes);
  if (!res) throw unanswered();
  await db.transaction(async (db) => {
    for (const { id_nota_pra: id, id_app_note } of res) {
      const sent = notes.find((note) => (id < 0 ? note.id_pratica_note === -id : note.id_app_note === id_app_note));
      if (!sent) continue;
      const isThis = sql`id_app_note = ${sent.id_app_note}`;
      await db.run(id < 0 ? sql`DELETE FROM pratiche_note WHERE ${isThis}`
        : sql`UPDATE pratiche_note SET id_pratica_note = ${id}, tp_mod = iif(data_insert IS ${sent.data_insert} AND tp_mod <> 'C', NULL, tp_mod) WHERE ${isThis}`);
      const [later] = await waitingNotes(db, isThis);
      await editedNotes.set(db, later ?? sent, later && contentOf(sent)); // only what the user has changed while it was being sent is still newer
    }
  });
  if (res.length < notes.length) throw new ServerError(text('mob.Pra_ErroreSalvataggioNota'), { status: 200, refused: true });
}
