import { expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { noteTypes, withNote } from './notes.ts';

test('a kind of documents has its types of notes, and a note keeps a type that is no longer there', () => {
  expect(noteTypes('A:Driver; ;B', 'X')).toEqual([['A', 'A - Driver'], ['B', 'B - '], ['X', 'X']]);
  expect(noteTypes(' ')).toEqual([]);
});

test('a new note has a type of its own; a changed one can have any', () => {
  const notes = [{ tipo: 'A', descr: 'Ring' }, { tipo: 'B', descr: 'Wait' }];
  expect(withNote(notes, { tipo: 'C', descr: 'Go' })).toHaveLength(3);
  expect(withNote(notes, { tipo: 'B', descr: 'Go' }, 0)).toEqual([{ tipo: 'B', descr: 'Go' }, notes[1]]);
  expect(() => withNote(notes, { tipo: 'a', descr: 'Go' })).toThrow(text('mob.Doc_TipoNotaGiaPresente'));
  for (const note of [{ tipo: ' ', descr: 'Go' }, { tipo: 'C', descr: '\n' }]) expect(() => withNote(notes, note)).toThrow(text('mob.Doc_CampiMancantiAlert'));
});
