import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import type { PraticheNoteRow, PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { tell } from '#ui/dialogs.ts';
import { answer } from '../../../backoffice/answer.ts';
import type { Case } from '../../../backoffice/cases/case.ts';
import { addCase, caseIds, casesOf, caseWith, changeCase, startStep, subjectFields } from '../../../backoffice/cases/demo.ts';
import { workflowOf } from '../../../backoffice/cases/workflow.ts';
import { serverAddress, type Switch } from '../../../backoffice/switches.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { readCase } from '../detail/read.ts';
import { downloadCases } from '../download/run.ts';
import { idPra_salvaModifichePratica, idPra_salvaNuovaPratica } from '../edit/save-case.ts';
import { idPra_eliminaNotaPra, idPra_salvaNotaPratica } from '../edit/save-note.ts';
import { idPra_avanzaPratica } from '../workflow/advance.ts';
import { idPra_getNextSteps } from '../workflow/next-steps.ts';
import { follow } from '../of-person.ts';
import { sendCase, sendCases } from './send.ts';

let db: Database;
beforeEach(async () => {
  db = await newDevice();
  await downloadCases(db, 1, { subjects: false });
});

afterEach(() => { vi.useRealTimers(); });

const stored = async (id: number): Promise<PraticheTRow> => (await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_pratica_t = ${id}`))[0]!;
const changeTitle = async (id: number, titolo: string): Promise<void> => idPra_salvaModifichePratica(db, (await stored(id)).id_pra_t_app, { titolo });
const addNote = async (id: number, note: string, changed?: PraticheNoteRow): Promise<void> =>
  idPra_salvaNotaPratica(db, (await readCase(db, id))!.step!, { note, pubblica: 'S' }, changed);

/** Deletes the note that says this. */
async function remove(id: number, text: string): Promise<void> {
  const { step, notes } = (await readCase(db, id))!;
  await idPra_eliminaNotaPra(db, notes.find(({ note }) => note === text)!, step!);
}

/** Takes a case to its next step without a connection. */
async function advance(id: number, note = ''): Promise<void> {
  const { progressivo, id_workflow_r } = (await readCase(db, id))!.step!;
  await db.run(sql`UPDATE pratiche_r SET stato = 'C' WHERE id_pratica_t = ${id}`);
  await db.run(sql`
    INSERT INTO pratiche_r (id_pratica_t, progressivo, dt_incarico, stato, id_workflow_r, titolo_wf_r, note) VALUES (${id}, ${progressivo + 1}, ${Date.now() + progressivo * 1000}, 'A', ${id_workflow_r! + 1}, 'Fatto qui', ${note})`);
}

/** The office takes a case to the step of its workflow with this number. */
const officeMoves = (id: number, number: number): void => changeCase(onServer(), id, (one) => {
  const { id_wf_r, titolo } = workflowOf(1).righe[number]!;
  startStep(onServer(), one, { idWkR: id_wf_r, titWf: titolo, dtIncar: Date.now() - 60_000 });
});

/** Sends steps without getting an answer. */
async function loseAnswer(): Promise<void> {
  address.value = serverAddress(['lost=getSyncPratiche']);
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  address.value = serverAddress();
}

const unsent = async (): Promise<number> => (await db.select<{ count: number }>(sql`
  SELECT (SELECT count(*) FROM pratiche_t WHERE id_pratica_t < 0) + (SELECT count(*) FROM pratiche_t_log) + (SELECT count(*) FROM pratiche_note WHERE tp_mod <> '')
    + (SELECT count(*) FROM pratiche_r WHERE id_pratiche_r IS NULL) AS count`))[0]!.count;

/** The notes that the server has of a case. */
const notesOnServer = (id: number): string[] => caseWith(onServer(), id)!.steps.flatMap(({ praNote }) => praNote.map(({ note }) => note));

test('the work of a day without a connection arrives once, also when every answer is lost at first', async () => {
  const before = caseIds(onServer()).length;
  await changeTitle(100_001, 'Nuovo titolo');
  await addNote(100_001, 'Prima del passo');
  await advance(100_001, 'Tutto a posto');
  await addNote(100_001, 'Dopo il passo');
  await addNote(100_002, 'Da correggere');
  await addNote(100_002, 'Corretta', (await readCase(db, 100_002))!.notes[0]);
  const created = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Aperta qui', id_soggetto: '104', id_utente_inc: 7 });
  await addNote(created, 'Sulla nuova');

  const calls = ['creaPratica', 'modificaTestaPratica', 'getSyncPratiche', 'syncNotaPra'] as const;
  address.value = serverAddress(calls.map((call): Switch => `lost-once=${call}`));
  for (const _ of calls) await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  expect(await unsent()).toBe(0);

  const [one, other] = [caseWith(onServer(), 100_001)!, casesOf(onServer()).at(-1)!];
  expect(caseIds(onServer())).toHaveLength(before + 1);
  expect([one.fields.titolo, one.steps.at(-1)!.titWf, one.steps.filter(({ titWf }) => titWf === 'Fatto qui')]).toEqual(['Nuovo titolo', 'Fatto qui', [expect.anything()]]);
  expect([notesOnServer(100_001), notesOnServer(100_002).filter((note) => /corre/i.test(note))]).toEqual([['Prima del passo', 'Dopo il passo'], ['Corretta']]);
  expect([other.fields.titolo, notesOnServer(other.id)]).toEqual(['Aperta qui', ['Sulla nuova']]);
  expect(await readCase(db, other.id)).toMatchObject({ head: { titolo: 'Aperta qui', rag_soc: '' }, notes: [{ note: 'Sulla nuova' }] });
});

test('what the server refuses stays on the device, and stops nothing else', async () => {
  await changeTitle(100_001, '#refuse');
  await advance(100_002, '#refuse');
  await addNote(100_004, '#refuse');
  await addNote(100_004, 'Buona');
  await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Nuova #refuse', id_soggetto: '104' });
  await changeTitle(100_007, 'Accettato');
  expect(await sendCases(db, 1)).toEqual({
    cases: ['Nuova #refuse: Richiesta rifiutata', expect.stringContaining('Richiesta rifiutata'), '#refuse: Richiesta rifiutata'], notes: ['#refuse: Richiesta rifiutata'],
  });
  expect([notesOnServer(100_004).includes('Buona'), caseWith(onServer(), 100_007)!.fields.titolo]).toEqual([true, 'Accettato']);
  expect(await unsent()).toBe(5); // the new case has a step

  await downloadCases(db, 1, { subjects: false });
  expect([(await stored(100_001)).titolo, (await readCase(db, 100_002))!.step!.titolo_wf_r, await unsent()]).toEqual(['#refuse', 'Fatto qui', 5]);
  await expect(sendCase(db, 100_001)).rejects.toThrow('Richiesta rifiutata');
  await changeTitle(100_001, 'Mai più');
  expect([await sendCase(db, 100_001), await unsent()]).toEqual([100_001, 4]);
});

test('a refused note keeps neither the steps of its case nor the server’s trouble with one case from anything else', async () => {
  await addNote(100_001, '#refuse');
  await advance(100_001);
  await changeTitle(100_002, 'Manda in errore');
  await changeTitle(100_004, 'Accettato');
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) =>
    ((init.body as string).includes('Manda in errore') ? new Response(null, { status: 500 }) : answer(new Request(url, init))));
  expect(await sendCases(db, 1)).toEqual({ cases: ['Manda in errore: 500'], notes: ['#refuse: Richiesta rifiutata'] });
  expect([caseWith(onServer(), 100_001)!.steps.at(-1)!.titWf, caseWith(onServer(), 100_004)!.fields.titolo]).toEqual(['Fatto qui', 'Accettato']);
  const { step, notes } = (await readCase(db, 100_001))!;
  expect([step!.titolo_wf_r, notes.map(({ note }) => note)]).toEqual(['Fatto qui', ['#refuse']]); // where the user can change it
});

test.each(['modificaTestaPratica', 'syncNotaPra'])('a change that has never reached the server (%s) is sent the next time, although the office has changed the case and moved it on meanwhile', async (call) => {
  await addNote(100_001, 'Prima');
  await sendCases(db, 1);
  await idPra_salvaModifichePratica(db, (await stored(100_001)).id_pra_t_app, { titolo: 'Nuovo titolo', priorita: '1' });
  await addNote(100_001, 'Corretta', (await readCase(db, 100_001))!.notes[0]);
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if ((url as string).endsWith(call)) throw new TypeError('Failed to fetch');
    return answer(new Request(url as string, init));
  });
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  vi.restoreAllMocks();
  changeCase(onServer(), 100_001, (one) => {
    one.fields = { ...one.fields, desc: 'Dall’ufficio', prior: '3' };
    startStep(onServer(), one, { idWkR: one.steps.at(-1)!.idWkR });
  });
  await sendCases(db, 1);
  expect(caseWith(onServer(), 100_001)!.fields).toMatchObject({ titolo: 'Nuovo titolo', desc: 'Dall’ufficio' });
  expect(notesOnServer(100_001)).toEqual(['Corretta']);
});

const officeCorrects = (): void => changeCase(onServer(), 100_001, (one) => {
  one.fields = { ...one.fields, titolo: 'Ufficio' };
  one.steps.at(-1)!.praNote[0]!.note = 'Ufficio';
});

test.each<[also: string, before?: () => Promise<unknown>]>([
  ['without a connection'],
  ['that he had opened before a download', async () => {
    officeCorrects();
    await downloadCases(db, 1, { subjects: false });
  }],
  ['after a lost answer', async () => {
    await changeTitle(100_001, 'Mio');
    await addNote(100_001, 'Mia', (await readCase(db, 100_001))!.notes[0]);
    address.value = serverAddress(['lost-once=modificaTestaPratica', 'lost-once=syncNotaPra']);
    for (let i = 0; i < 2; i++) await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
    address.value = serverAddress();
  }],
  ['before a step', () => advance(100_001)],
  ['beside a note that is refused', () => addNote(100_002, '#refuse')],
])('the user changes a case and a note %s, and what the office has corrected there meanwhile stays', async (_, before) => {
  await addNote(100_001, 'Prima');
  await sendCases(db, 1);
  const { step, notes: [note] } = (await readCase(db, 100_001))!;
  await before?.();
  await new Promise((resolve) => { setTimeout(resolve, 2); });
  await idPra_salvaModifichePratica(db, (await stored(100_001)).id_pra_t_app, { priorita: '4' });
  await idPra_salvaNotaPratica(db, step!, { note: 'Prima', pubblica: 'N' }, note);
  officeCorrects();
  await sendCases(db, 1);
  const { fields, steps } = caseWith(onServer(), 100_001)!;
  expect([fields, steps.flatMap(({ praNote }) => praNote)]).toMatchObject([{ titolo: 'Ufficio', prior: '4' }, [{ note: 'Ufficio', pub: 'N' }]]);
});

test('what the user has changed in a case and set back undoes no correction of the office, unless the server has got it meanwhile', async () => {
  const { titolo, id_pra_t_app } = await stored(100_001);
  for (const changes of [{ titolo: 'Mio', descrizione: 'Mia' }, { titolo: titolo!, descrizione: '' }]) await idPra_salvaModifichePratica(db, id_pra_t_app, changes);
  changeCase(onServer(), 100_001, (one) => { one.fields = { ...one.fields, titolo: 'Ufficio', desc: 'Dall’ufficio' }; });
  await sendCases(db, 1);
  expect([caseWith(onServer(), 100_001)!.fields, await unsent()]).toMatchObject([{ titolo: 'Ufficio', desc: 'Dall’ufficio' }, 0]);
  await changeTitle(100_001, 'Mio');
  address.value = serverAddress(['lost=modificaTestaPratica']);
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  await new Promise((resolve) => { setTimeout(resolve, 2); });
  await changeTitle(100_001, titolo!);
  address.value = serverAddress();
  await sendCases(db, 1);
  expect([caseWith(onServer(), 100_001)!.fields.titolo, await unsent()]).toEqual([titolo, 0]);
});

test('what the office has corrected in a new note without an answer stays, although an earlier version of the note never arrived', async () => {
  await addNote(100_001, 'Prima');
  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  vi.restoreAllMocks();
  await addNote(100_001, 'Corretta', (await readCase(db, 100_001))!.notes[0]);
  address.value = serverAddress(['lost=syncNotaPra']);
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  address.value = serverAddress();
  officeCorrects();
  await sendCases(db, 1);
  expect(notesOnServer(100_001)).toEqual(['Ufficio']);
});

test.each([
  ['deleted it', () => {}],
  ['deleted it and moved the case on', () => officeMoves(100_001, 2)],
])('a note that the user changes after the office has %s is a new one, and what an older version of the app has changed is sent as it is', async (_, work) => {
  await addNote(100_001, 'Prima');
  await addNote(100_002, 'Prima');
  await sendCases(db, 1);
  await addNote(100_001, 'Corretta', (await readCase(db, 100_001))!.notes[0]);
  changeCase(onServer(), 100_001, ({ steps }) => { steps.at(-1)!.praNote = []; });
  work();
  await db.run(sql`UPDATE pratiche_note SET note = 'Di prima', data_insert = data_insert + 1, tp_mod = 'M' WHERE id_app_note = ${(await readCase(db, 100_002))!.notes[0]!.id_app_note}`);
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  expect([notesOnServer(100_001), notesOnServer(100_002).at(-1), await unsent()]).toEqual([['Corretta'], 'Di prima', 0]);
});

test.each<[does: string, work: () => Promise<void>, texts: object]>([
  ['has moved the case before', async () => {
    officeMoves(100_001, 2);
    await advance(100_001, 'Fune sfilacciata');
  }, { steps: ['', ''], notes: ['Fune sfilacciata'], told: 1 }],
  ['has moved the case before, and the first answer is lost', async () => {
    officeMoves(100_001, 2);
    await advance(100_001, 'Fune sfilacciata');
    await loseAnswer();
  }, { steps: ['', ''], notes: ['Fune sfilacciata'], told: 1 }],
  ['moves the case on after it has taken the step, whose answer is lost', async () => {
    await advance(100_001, 'Fune sfilacciata');
    await loseAnswer();
    officeMoves(100_001, 2);
  }, { steps: ['', 'Fune sfilacciata', ''], notes: [], told: 0 }],
  ['moves the case on after it has taken a step online, whose answer doesn’t come for a minute', async () => {
    const { head, step } = (await readCase(db, 100_001))!;
    const { links } = await idPra_getNextSteps(db, head, step!, false);
    vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
      const response = await answer(new Request(url as string, init));
      if (!(url as string).endsWith('avanzaPraticheOnline')) return response;
      vi.setSystemTime(Date.now() + 60_000);
      throw new TypeError('Failed to fetch');
    });
    expect(await idPra_avanzaPratica(db, { head, active: step!, online: true, link: links[0]!, note: 'Fune sfilacciata' })).toEqual({ where: 'device' });
    vi.restoreAllMocks();
    officeMoves(100_001, 2);
  }, { steps: ['', 'Fune sfilacciata', ''], notes: [], told: 0 }],
  ['has made the first of two steps', async () => {
    officeMoves(100_001, 1);
    await advance(100_001, 'Fune sfilacciata');
    await advance(100_001, 'Da sostituire');
  }, { steps: ['', '', 'Da sostituire'], notes: ['Fune sfilacciata'], told: 0 }],
])('what the user has written with a step reaches the server once, and he is told if the server has left the step out: the office %s', async (_, work, texts) => {
  vi.mocked(tell).mockClear();
  await work();
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  const told = vi.mocked(tell).mock.calls.length;
  expect({ steps: caseWith(onServer(), 100_001)!.steps.map(({ note }) => note), notes: notesOnServer(100_001), told }).toEqual(texts);
  expect(await unsent()).toBe(0);
});

test('a new case without an answer is recognised hours later, and keeps what was changed since', async () => {
  const id = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Guasto', descrizione: 'Porta bloccata', id_soggetto: '104' });
  await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Guasto', id_soggetto: '104' }); // the same template for something else
  address.value = serverAddress(['lost=creaPratica']);
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  const before = caseIds(onServer());
  await changeTitle(id, 'Guasto alla porta');
  vi.setSystemTime(Date.now() + 7_200_000);
  address.value = serverAddress(['lost=getPratiche']);
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  address.value = serverAddress();
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] }); // the title
  expect(casesOf(onServer()).slice(before.length - 1).map(({ fields: { titolo, desc } }) => [titolo, desc]))
    .toEqual([['Guasto alla porta', 'Porta bloccata'], ['Guasto', '']]);
});

test('a new case that has not arrived becomes neither one that the office has opened meanwhile, nor an equal one of the same device', async () => {
  const equal = { tipo: 'S', titolo: 'Guasto', id_soggetto: '104' };
  await idPra_salvaNuovaPratica(db, equal);
  await idPra_salvaNuovaPratica(db, equal);
  const before = caseIds(onServer()).length;
  address.value = serverAddress(['missing=creaPratica']);
  await sendCases(db, 1);
  const office = addCase(onServer(), { ...caseWith(onServer(), 100_001)!.fields, ...subjectFields(onServer(), 'S', '104'), titolo: 'Guasto', desc: '', tipo: 'S', idImp: 99, dtApe: Date.now() });
  startStep(onServer(), office, {});
  address.value = serverAddress(['lost-once=creaPratica']);
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  address.value = serverAddress();
  await sendCases(db, 1);
  expect([caseIds(onServer()).length, await unsent()]).toEqual([before + 3, 0]);
});

test.each<[although: string, there: Case['fields']]>([
  ['the office has classified it and set its installation', { cls1Id: 110, idImp: 7 }],
  ['the server notes only the day on which it was opened', { dtApe: new Date().setHours(0, 0, 0, 0) - 86_400_000 }],
])('a new case without an answer is recognised although %s', async (_, there) => {
  await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Guasto', id_soggetto: '104' });
  const before = caseIds(onServer()).length;
  address.value = serverAddress(['lost=creaPratica']);
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  address.value = serverAddress();
  const taken = casesOf(onServer()).at(-1)!;
  taken.fields = { ...taken.fields, ...there };
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  expect([caseIds(onServer()).length, await unsent()]).toEqual([before + 1, 0]);
});

test('a new case without an answer is recognised although its prospect has become a customer', async () => {
  await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Guasto', id_prospect: 71, tipo_anag: 'P' });
  const before = caseIds(onServer()).length;
  address.value = serverAddress(['lost=creaPratica']);
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  address.value = serverAddress();
  await follow(db, 1, 71, { tipo: 'S', id: '104' });
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  expect([caseIds(onServer()).length, await unsent()]).toEqual([before + 1, 0]);
});

test('a new case that has never reached the server is sent again, although the same was opened in the office last month and is not on the device yet', async () => {
  const equal = { ...caseWith(onServer(), 100_001)!.fields, ...subjectFields(onServer(), 'S', '104'), titolo: 'Guasto', desc: '', tipo: 'S', idImp: undefined, cls1Id: undefined, cls2Id: undefined };
  startStep(onServer(), addCase(onServer(), { ...equal, dtApe: Date.now() - 30 * 86_400_000 }), {});
  const before = caseIds(onServer()).length;
  await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Guasto', id_soggetto: '104' });
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if ((url as string).endsWith('creaPratica')) throw new TypeError('Failed to fetch');
    return answer(new Request(url as string, init));
  });
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  vi.restoreAllMocks();
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  expect([caseIds(onServer()).length, await unsent()]).toEqual([before + 1, 0]);
});

test('a new case that has never reached the server doesn’t become that of a colleague with the same words about another installation', async () => {
  const id = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Guasto', id_soggetto: '104', id_impianto_t: 7 });
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if ((url as string).endsWith('creaPratica')) throw new TypeError('Failed to fetch');
    return answer(new Request(url as string, init));
  });
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  vi.restoreAllMocks();
  const colleague = addCase(onServer(), { ...caseWith(onServer(), 100_001)!.fields, ...subjectFields(onServer(), 'S', '104'), titolo: 'Guasto', desc: '', tipo: 'S', idImp: 9, dtApe: Date.now() });
  startStep(onServer(), colleague, { user: 3 });
  await expect(sendCase(db, id)).rejects.toThrow(text('mob.Pra_MaybeArrived')); // only the user can tell
  expect(await stored(id)).toMatchObject({ titolo: 'Guasto', id_impianto_t: 7 });
});

test('notes on a new case wait until the server has a step for them', async () => {
  await addNote(await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Guasto', id_soggetto: '104' }), 'Da non perdere');
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url, init));
    if (url.endsWith('creaPratica')) casesOf(onServer()).at(-1)!.steps = [];
    return response;
  });
  expect(await sendCases(db, 1)).toEqual({ cases: [`Guasto: ${text('mob.Pra_NotesNeedStep')}`], notes: [] });
  await downloadCases(db, 1, { subjects: false });
  const created = casesOf(onServer()).at(-1)!;
  startStep(onServer(), created, {});
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  expect([notesOnServer(created.id), await unsent()]).toEqual([['Da non perdere'], 0]);
});

test('notes on a new case stay on the device while the server doesn’t deliver its copy', async () => {
  const id = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: '#withdrawn', id_soggetto: '104' });
  await addNote(id, 'Da non perdere');
  expect(await sendCases(db, 1)).toEqual({ cases: [`#withdrawn: ${text('mob.Pra_PraNonVisibOEliminata')}`], notes: [] });
  expect((await readCase(db, id))!.notes).toMatchObject([{ note: 'Da non perdere' }]);
  const created = caseIds(onServer()).at(-1)!;
  caseWith(onServer(), created)!.fields = { ...caseWith(onServer(), created)!.fields, titolo: 'Di nuovo visibile' };
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  expect([caseIds(onServer()).at(-1), notesOnServer(created), await unsent()]).toEqual([created, ['Da non perdere'], 0]);
});

test('notes go in blocks of twenty, and one that is deleted disappears on both sides', async () => {
  for (let i = 0; i < 45; i++) await addNote(100_001, `Nota ${i}`);
  const asked = vi.fn<(url: string, init?: RequestInit) => Promise<Response>>((url, init) => answer(new Request(url, init)));
  vi.stubGlobal('fetch', asked);
  await sendCases(db, 1);
  expect(asked).toHaveBeenCalledTimes(3);
  await remove(100_001, 'Nota 7');
  expect((await readCase(db, 100_001))!.notes).toHaveLength(44);
  await sendCases(db, 1);
  expect([notesOnServer(100_001).length, notesOnServer(100_001).includes('Nota 7'), await unsent()]).toEqual([44, false, 0]);

  const note = async (text: string): Promise<PraticheNoteRow> => (await readCase(db, 100_001))!.notes.find(({ note }) => note === text)!;
  await addNote(100_001, 'Nota 9, corretta', await note('Nota 9'));
  for (const text of ['Nota 8', 'Nota 9, corretta']) await remove(100_001, text);
  address.value = serverAddress(['refused=syncNotaPra']);
  expect((await sendCases(db, 1)).notes).toEqual(['Nota 8: Richiesta rifiutata', 'Nota 9, corretta: Richiesta rifiutata']);
  expect([(await readCase(db, 100_001))!.notes.length, await unsent()]).toEqual([44, 1]); // both are there again, and what was changed before still waits
  address.value = serverAddress();
  await sendCases(db, 1);
  expect([notesOnServer(100_001).includes('Nota 9, corretta'), await unsent()]).toEqual([true, 0]);
});

test('a note that is deleted after its answer was lost is deleted on the server, too', async () => {
  address.value = serverAddress(['lost-once=syncNotaPra', 'lost-once=getSyncPratiche']);
  await addNote(100_001, 'Per errore');
  await advance(100_002);
  await addNote(100_002, 'Per errore');
  for (const id of [100_001, 100_002]) await expect(sendCase(db, id)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  expect([notesOnServer(100_001), notesOnServer(100_002)].every((notes) => notes.includes('Per errore'))).toBe(true);
  address.value = serverAddress(['refused=getPratiche']);
  await expect(sendCase(db, 100_001)).rejects.toThrow('Richiesta rifiutata'); // that doesn't say what has become of the first attempt
  for (const id of [100_001, 100_002]) await remove(id, 'Per errore');
  address.value = serverAddress();
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  expect([...notesOnServer(100_001), ...notesOnServer(100_002)]).not.toContain('Per errore');
  expect(await unsent()).toBe(0);
});

test('what the user changes while it is being sent waits for the next time', async () => {
  const changeNote = async (text: string): Promise<void> => addNote(100_002, text, (await readCase(db, 100_002))!.notes[0]);
  await addNote(100_002, 'Prima');
  await sendCases(db, 1);
  await changeNote('Seconda');
  await changeTitle(100_001, 'Primo');
  await advance(100_001);
  await addNote(100_001, 'Prima');
  const meanwhile: Record<string, () => Promise<void>> = {
    modificaTestaPratica: () => changeTitle(100_001, 'Secondo'),
    getSyncPratiche: async () => {
      await addNote(100_001, 'Corretta', (await readCase(db, 100_001))!.notes[0]);
      await addNote(100_001, 'Seconda');
    },
    syncNotaPra: () => changeNote('Prima'),
  };
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url, init));
    const [call, change] = Object.entries(meanwhile).find(([call]) => url.endsWith(call)) ?? [];
    if (call) delete meanwhile[call];
    await new Promise((resolve) => { setTimeout(resolve, 2); }); // so that the change is later
    await change?.();
    return response;
  });
  await sendCases(db, 1);
  expect([(await stored(100_001)).titolo, await unsent()]).toEqual(['Secondo', 2]);
  await sendCases(db, 1);
  expect([caseWith(onServer(), 100_001)!.fields.titolo, notesOnServer(100_001), notesOnServer(100_002).at(-1), await unsent()])
    .toEqual(['Secondo', ['Corretta', 'Seconda'], 'Prima', 0]);
});

test('cases for a prospect that only this device knows send the prospect first, and once', async () => {
  await db.run(sql`INSERT INTO anasog (id_az_mrv, tipo, id_qel, rag_soc_1, piva, modificato) VALUES (1, 'P', -5, 'Bianchi Srl', '', 1)`);
  const id = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Primo contatto', id_prospect: -5 });
  company.value = { ...company.value, id: 2 };
  const now = await sendCase(db, id);
  expect(await stored(now)).toMatchObject({ id_ditta: 1, id_prospect: 900, titolo: 'Primo contatto' });

  company.value = { ...company.value, id: 1 };
  await db.run(sql`INSERT INTO anasog (id_az_mrv, tipo, id_qel, rag_soc_1, piva, modificato) VALUES (1, 'P', -6, 'Neri Srl', '', 1)`);
  for (const titolo of ['Prima visita', 'Seconda visita']) await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo, id_prospect: -6 });
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  expect(await db.select(sql`SELECT count(DISTINCT id_prospect) AS prospects, count(*) AS cases FROM pratiche_t WHERE titolo LIKE '% visita'`)).toEqual([{ prospects: 1, cases: 2 }]);
});
