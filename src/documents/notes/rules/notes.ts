// Notes that have a type. Each type can be there once.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Note } from '../../note.ts';

/** The types that a kind of documents has, from a text like "A:For the driver;B:For the customer". One that a note still has stays. */
export function noteTypes(types: string, kept = ''): (readonly [code: string, name: string])[] {
  const choices = types.split(';').map((type) => type.split(':')).flatMap(([code, name = '']) => (code?.trim() ? [[code.trim(), `${code.trim()} - ${name}`] as const] : []));
  return kept && !choices.some(([code]) => code === kept) ? [...choices, [kept, kept]] : choices;
}

/** Adds a note, or replaces the one at a place. */
export function withNote(notes: readonly Note[], note: Note, at?: number): readonly Note[] {
  if (!note.tipo.trim() || !note.descr.trim()) throw new Failure(text('mob.Doc_CampiMancantiAlert'));
  if (at !== undefined) return notes.with(at, note);
  if (notes.some(({ tipo }) => tipo.toUpperCase() === note.tipo.toUpperCase())) throw new Failure(text('mob.Doc_TipoNotaGiaPresente'));
  return [...notes, note];
}
