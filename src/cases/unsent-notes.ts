// What is known of notes that wait to be sent.
import { editedRows } from '#core/server/edits.ts';
import { triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { PraticheNoteRow } from '#database/rows.ts';

/** What a note says. The office can change it, too. */
export type NoteContent = Pick<PraticheNoteRow, 'note' | 'pubblica'>;
export const contentOf = ({ note, pubblica }: Partial<NoteContent>): NoteContent => ({ note: note || null, pubblica: pubblica === 'S' ? 'S' : 'N' });

interface SentNote extends SentRow {
  /** What was sent. Older versions of the app didn't note it. */
  readonly content?: NoteContent;
}

/** Notes of cases that were sent and have no answer yet. */
export const triedNotes = triedRows<SentNote>('pratiche_note');

/** A note with the time of its last change, `data_insert`. */
export type EditedNote = PraticheNoteRow & { readonly whenlog: number | null };

/** What the user has changed of notes that the server has. */
export const editedNotes = editedRows<EditedNote>('pratiche_note', ({ id_app_note, tp_mod }) => [id_app_note, Boolean(tp_mod)]);
