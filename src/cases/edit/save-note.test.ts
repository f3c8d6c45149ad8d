import { beforeEach, expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import type { Case } from '../../../backoffice/cases/case.ts';
import { addNote, caseIds, caseWith, changeCase, startStep } from '../../../backoffice/cases/demo.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { readCase, type CaseContent } from '../detail/read.ts';
import { askForCases, storeCases } from '../download/cases.ts';
import { stepRecord } from '../download/record.ts';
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

test.each(['not at all', 'before a download', 'after it'])('a correction leaves another note of the same user and time alone, and the office deletes the corrected one %s', async (when) => {
  const there = caseWith(onServer(), 100_001)!.steps.at(-1)!;
  for (const note of ['Prima', 'Seconda']) addNote(onServer(), there, { note, pub: 'N', dt_ini: 1_790_000_000_000 });
  await downloadCases(db, 1, { subjects: false });
  const { step, notes: [second] } = (await readCase(db, 100_001))!;
  if (when === 'before a download') there.praNote.pop();
  await downloadCases(db, 1, { subjects: false });
  await idPra_salvaNotaPratica(db, step!, entry('Corretta'), second);
  if (when === 'after it') there.praNote.pop();
  await sendCase(db, 100_001);
  expect(notesOnServer(100_001)).toEqual(['Prima', 'Corretta']);
});

/** Downloads the case from a server that sends only its last steps. */
async function downloadLast(steps: number): Promise<void> {
  const { records: [record], ...delivery } = await askForCases(db, 1, [100_001]);
  const righe = caseWith(onServer(), 100_001)!.steps.slice(-steps).map((one) => stepRecord(one, () => {})!);
  await storeCases(db, { ...delivery, records: [{ ...record!, righe }] });
}

const goOn = (one: Case): unknown => startStep(onServer(), one, { idWkR: 101, titWf: 'Intervento' });

test.each<[meanwhile: string, isSent: boolean, office: (one: Case) => unknown, steps?: number]>([
  ['others have taken the case to another step', true, goOn],
  ['they were sent, and others have taken the case to another step', false, goOn],
  ['others have taken the case to another step, and the server still sends the one before', true, goOn, 2],
  ['the office has deleted them, and the server doesn\'t tell the history', true, ({ steps }) => {
    steps.at(-1)!.praNote = [];
    address.value = serverAddress(['refused=getPassiByIdPratica']);
  }],
])('notes that the user has opened can be changed and deleted, although meanwhile %s', async (_, isSent, office, steps = 1) => {
  for (const note of ['Prima', 'Per errore']) await idPra_salvaNotaPratica(db, (await readCase(db, 100_001))!.step!, entry(note));
  if (isSent) await sendCase(db, 100_001);
  const { step, notes: [wrong, first] } = (await readCase(db, 100_001))!;
  await sendCase(db, 100_001);
  changeCase(onServer(), 100_001, office);
  await downloadLast(steps);
  await idPra_salvaNotaPratica(db, step!, entry('Corretta'), first);
  await idPra_eliminaNotaPra(db, wrong!, step!);
  await sendCase(db, 100_001);
  expect(notesOnServer(100_001)).toEqual(['Corretta']);
});

test('who corrects or deletes a note of a case that has left the device meanwhile is told so', async () => {
  await idPra_salvaNotaPratica(db, (await readCase(db, 100_001))!.step!, entry('Prima'));
  await sendCase(db, 100_001);
  const { step, notes: [note] } = (await readCase(db, 100_001))!;
  changeCase(onServer(), 100_001, (one) => { one.gone = true; });
  await downloadCases(db, 1, { subjects: false });
  await expect(idPra_salvaNotaPratica(db, step!, entry('Corretta'), note)).rejects.toThrow(text('mob.Pra_PraticaNonTrovata'));
  await expect(idPra_eliminaNotaPra(db, note!, step!)).rejects.toThrow(text('mob.Pra_PraticaNonTrovata'));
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
