import { expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { noteTypes, withNote, withoutNote } from './notes.ts';

test('a kind of documents has its types of notes, and a note keeps a type that is no longer there', () => {
  expect(noteTypes('A:Driver; ;B', 'X')).toEqual([['A', 'A - Driver'], ['B', 'B - '], ['X', 'X']]);
  expect(noteTypes(' ')).toEqual([]);
});

test('a new note has a type of its own; a changed one can have any', () => {
  const notes = [{ tipo: 'A', descr: 'Ring' }, { tipo: 'B', descr: 'Wait' }] as const;
  expect(withNote(notes, { tipo: 'C', descr: 'Go' })).toHaveLength(3);
  expect(withNote(notes, { tipo: 'B', descr: 'Go' }, notes[0])).toEqual([{ tipo: 'B', descr: 'Go' }, notes[1]]);
  expect(() => withNote(notes, { tipo: 'a', descr: 'Go' })).toThrow(text('mob.Doc_TipoNotaGiaPresente'));
  for (const note of [{ tipo: ' ', descr: 'Go' }, { tipo: 'C', descr: '\n' }]) expect(() => withNote(notes, note)).toThrow(text('mob.Doc_CampiMancantiAlert'));
});

test('a note is found again, wherever it is now; one that the office has changed stays as it is', () => {
  const [ring, wait, go] = [{ tipo: 'A', descr: 'Ring' }, { tipo: 'B', descr: 'Wait' }, { tipo: 'C', descr: 'Go' }];
  expect(withNote([go, ring], wait, ring)).toEqual([go, wait]);
  expect(withoutNote([go, ring, wait], ring)).toEqual([go, wait]);
  expect(withoutNote([go, wait], ring)).toEqual([go, wait]);
  expect(() => withNote([go, { tipo: 'A', descr: 'Knock' }], ring, ring)).toThrow(text('mob.Doc_TipoNotaGiaPresente'));
});
