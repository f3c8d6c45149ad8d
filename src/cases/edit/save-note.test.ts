import { beforeEach, expect, test } from 'vitest';
import type { Database } from '#database/database.ts';
import { caseIds, caseWith, changeCase, startStep } from '../../../backoffice/cases/demo.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { readCase, type CaseContent } from '../detail/read.ts';
import { downloadCases } from '../download/run.ts';
import { sendCase, sendCases } from '../upload/send.ts';
import { idPra_salvaNuovaPratica } from './save-case.ts';
import { idPra_eliminaNotaPra, idPra_salvaNotaPratica } from './save-note.ts';

let db: Database;
beforeEach(async () => {
  db = await newDevice();
  await downloadCases(db, 1, { subjects: false });
});

const entry = (note: string) => ({ note, pubblica: 'N' }) as const;
const notesOnServer = (id: number): string[] => caseWith(onServer(), id)!.steps.flatMap(({ praNote }) => praNote.map(({ note }) => note));

test.each<[what: string, edit: (shown: CaseContent) => Promise<unknown>, onServer: string[]]>([
  ['a new note', ({ step }) => idPra_salvaNotaPratica(db, step!, entry('Nuova')), ['Prima', 'Nuova']],
  ['a changed note', ({ step, notes }) => idPra_salvaNotaPratica(db, step!, entry('Corretta'), notes[0]), ['Corretta']],
  ['a deleted note', ({ step, notes }) => idPra_eliminaNotaPra(db, notes[0]!, step!), []],
])('%s reaches the server once, also when the case was sent and downloaded while the user was writing', async (_, edit, expected) => {
  await idPra_salvaNotaPratica(db, (await readCase(db, 100_001))!.step!, entry('Prima'));
  const shown = (await readCase(db, 100_001))!;
  await sendCase(db, 100_001);
  await downloadCases(db, 1, { subjects: false });
  await edit(shown);
  expect((await readCase(db, 100_001))!.notes.map(({ note }) => note).toReversed()).toEqual(expected);
  await sendCase(db, 100_001);
  expect(notesOnServer(100_001)).toEqual(expected);
});

test.each([['sent', true], ['not sent yet', false]])('notes that were %s when the user opened them can be changed and deleted after others have taken the case to another step', async (_, isSent) => {
  for (const text of ['Prima', 'Per errore']) await idPra_salvaNotaPratica(db, (await readCase(db, 100_001))!.step!, entry(text));
  if (isSent) await sendCase(db, 100_001);
  const { step, notes: [wrong, first] } = (await readCase(db, 100_001))!;
  await sendCase(db, 100_001);
  changeCase(onServer(), 100_001, (one) => { startStep(onServer(), one, { idWkR: 101, titWf: 'Intervento' }); });
  await downloadCases(db, 1, { subjects: false });
  await idPra_salvaNotaPratica(db, step!, entry('Corretta'), first);
  await idPra_eliminaNotaPra(db, wrong!, step!);
  await sendCase(db, 100_001);
  expect(notesOnServer(100_001)).toEqual(['Corretta']);
});

test('a note on a new case that gets its number while the user is writing goes with it', async () => {
  const shown = (await readCase(db, await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Nuova', id_soggetto: '104', id_utente_inc: 7 })))!;
  await sendCases(db, 1);
  await idPra_salvaNotaPratica(db, shown.step!, entry('In ritardo'));
  await sendCases(db, 1);
  expect(notesOnServer(caseIds(onServer()).at(-1)!)).toEqual(['In ritardo']);

  const next = (await readCase(db, await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Un\'altra', id_soggetto: '104', id_utente_inc: 7 })))!;
  await idPra_salvaNotaPratica(db, next.step!, entry('Sull\'altra')); // the new case has the same id as the one before
  expect((await readCase(db, next.head.id_pratica_t))!.notes).toMatchObject([{ note: 'Sull\'altra' }]);
});
