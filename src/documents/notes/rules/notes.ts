// Notes that have a type. Each type can be there once.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Note } from '../../note.ts';

/** The types that a kind of documents has, from a text like "A:For the driver;B:For the customer". One that a note still has stays. */
export function noteTypes(types: string, kept = ''): (readonly [code: string, name: string])[] {
  const choices = types.split(';').map((type) => type.split(':')).flatMap(([code, name = '']) => (code?.trim() ? [[code.trim(), `${code.trim()} - ${name}`] as const] : []));
  return kept && !choices.some(([code]) => code === kept) ? [...choices, [kept, kept]] : choices;
}

/** The place of a note among those that are there now: a download may have changed them since it was opened. */
const placeOf = (notes: readonly Note[], opened: Note | undefined): number => notes.findIndex(({ tipo, descr }) => descr === opened?.descr && tipo === opened.tipo);

/** Adds a note, or puts it in the place of the one that was opened. */
export function withNote(notes: readonly Note[], note: Note, opened?: Note): readonly Note[] {
  if (!note.tipo.trim() || !note.descr.trim()) throw new Failure(text('mob.Doc_CampiMancantiAlert'));
  const at = placeOf(notes, opened);
  if (at >= 0) return notes.with(at, note);
  if (notes.some(({ tipo }) => tipo.toUpperCase() === note.tipo.toUpperCase())) throw new Failure(text('mob.Doc_TipoNotaGiaPresente'));
  return [...notes, note];
}

export const withoutNote = (notes: readonly Note[], opened: Note): readonly Note[] => notes.filter((_, i) => i !== placeOf(notes, opened));
