/*
 * Checks how a case moves through its workflow, with a device database on one side and the demo
 * server on the other. The tests read the case from the device, make a move with or without the
 * server, and compare the step that each side has afterwards. Trouble is brought about by
 * switching the connection, by changing the case on the server behind the device's back, or by a
 * server address that refuses calls or loses answers.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { connection } from '#device/network.ts';
import { caseWith, changeCase, startStep } from '../../../backoffice/cases/demo.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { readCase } from '../detail/read.ts';
import { downloadCases } from '../download/run.ts';
import { idPra_salvaNotaPratica } from '../edit/save-note.ts';
import { noFilter } from '../filter/rules/filter.ts';
import { idPra_caricaPraticheDaDB } from '../list/query.ts';
import { sendCases } from '../upload/send.ts';
import { idPra_avanzaPratica, type Moved } from './advance.ts';
import { idPra_getNextSteps, type StepLink } from './next-steps.ts';

let db: Database;
// Each test starts from a new device that has just downloaded the cases of company 1, so no step
// made in one test is on the device in the next.
beforeEach(async () => {
  db = await newDevice();
  await downloadCases(db, 1, { subjects: false });
});

/** At the first step of the workflow. */
const CASE = 100_001;

/**
 * Reads the case anew on each call, so the ways belong to the step where it is now.
 */
const ways = async (online: boolean): Promise<readonly StepLink[]> => {
  const { head, step } = (await readCase(db, CASE))!;
  return (await idPra_getNextSteps(db, head, step!, online)).links;
};

/** Takes the case to the step with this title. */
async function go(title: string, online: boolean, note = ''): Promise<Moved> {
  // The title has to be among the ways on offer. Otherwise `link` is undefined, and the move would
  // count as forwarding.
  const { head, step } = (await readCase(db, CASE))!;
  return idPra_avanzaPratica(db, { head, active: step!, online, note, link: (await ways(online)).find(({ titolo_r }) => titolo_r === title)! });
}

/**
 * Title and state of the active step on the device, followed by the texts of the notes.
 */
const stepHere = async (): Promise<unknown[]> => {
  const { step, notes } = (await readCase(db, CASE))!;
  return [step!.titolo_wf_r, step!.stato, ...notes.map(({ note }) => note)];
};
/**
 * The title of the last step on the server.
 */
const stepThere = (): string => caseWith(onServer(), CASE)!.steps.at(-1)!.titWf;

test('without a connection a case goes as far as the workflow allows and stays in the user’s list, and the next synchronisation sends every step', async () => {
  connection.value = 'none';
  await db.run(sql`UPDATE pratiche_r SET id_gruppo_lavoro = 1 WHERE id_pratica_t = ${CASE}`); // his group has it, too
  expect((await ways(false)).map(({ titolo_r }) => titolo_r)).toEqual(['Intervento', 'Chiusura']);
  await go('Intervento', false, 'Sul posto');
  // Going back is offered here because the case isn't known to be as on the server; with `online`
  // true, `storedSteps` would drop that way.
  expect((await ways(false)).map(({ titolo_r, sn_annulla_avanza }) => [titolo_r, sn_annulla_avanza])).toEqual([['Verifica in ufficio', undefined], ['Presa in carico', 'S']]);
  expect(await go('Verifica in ufficio', false)).toEqual({ where: 'device' });
  // The step is stored with state L, as it can't be worked on without a connection, and from such
  // a step `storedLinks` offers nothing.
  expect([await stepHere(), await ways(false)]).toEqual([['Verifica in ufficio', 'L'], []]);
  expect(await idPra_caricaPraticheDaDB(db, { ...noFilter, pratiche_mostrate: 'INCARICO' })).toContainEqual(expect.objectContaining({ id_pratica_t: CASE }));

  connection.value = 'wifi';
  expect(await sendCases(db, 1)).toEqual({ cases: [], notes: [] });
  // Both steps have arrived in their order with the note on the right one, and the last step is
  // now A on the device instead of L.
  expect([caseWith(onServer(), CASE)!.steps.map(({ titWf, note }) => [titWf, note]), await stepHere()])
    .toEqual([[['Presa in carico', ''], ['Intervento', 'Sul posto'], ['Verifica in ufficio', '']], ['Verifica in ufficio', 'A']]);
});

test('a step of a case that the office takes away meanwhile brings the case back, and is sent', async () => {
  // Head and step are kept from before the download that removes the case, since the move needs
  // them to bring it back.
  const { head, step } = (await readCase(db, CASE))!;
  const [link] = await ways(false);
  const taken = caseWith(onServer(), CASE)!;
  taken.gone = true;
  await downloadCases(db, 1, { subjects: false });
  expect(await readCase(db, CASE)).toBeUndefined();
  await idPra_avanzaPratica(db, { head, active: step!, online: false, link: link! });
  // The server still withholds the case, but this download must not remove it again while its step
  // is unsent.
  await downloadCases(db, 1, { subjects: false });
  expect((await readCase(db, CASE))!.head).toMatchObject({ titolo: head.titolo, titolo_wf_r: 'Intervento' });
  // The server shows the case again, so that it can take the step.
  delete taken.gone;
  expect([await sendCases(db, 1), stepThere()]).toEqual([{ cases: [], notes: [] }, 'Intervento']);
});

test('a case that others have moved or taken over since the user saw it is not moved from there', async () => {
  const [toIntervention] = await ways(true);
  const { head, step } = (await readCase(db, CASE))!;
  const move = (): Promise<Moved> => idPra_avanzaPratica(db, { head, active: step!, online: true, link: toIntervention! });
  // The server is now at another step than the one in `step`, which was read before. `prepare`
  // notices this by the id of the last step.
  changeCase(onServer(), CASE, (one) => { startStep(onServer(), one, { idWkR: 102, titWf: 'Verifica in ufficio' }); });
  await expect(move()).rejects.toThrow(text('mob.Pra_MovedMeanwhile'));
  // The way to Intervento could be taken on the device, but `MovedMeanwhile` rules that out, so
  // neither side has changed.
  expect([stepThere(), await stepHere()]).toEqual(['Verifica in ufficio', ['Presa in carico', 'A']]);
  caseWith(onServer(), CASE)!.gone = true;
  await expect(move()).rejects.toThrow(text('mob.Pra_PraNonVisibOEliminata'));
  expect(await stepHere()).toEqual(['Presa in carico', 'A']);
});

test('the server takes the notes of a step before the case leaves it, and is the only one that closes the case', async () => {
  // This note exists only on the device so far. `prepare` has to send it while its step is still
  // the active one.
  await idPra_salvaNotaPratica(db, (await readCase(db, CASE))!.step!, { note: 'Non perdere', pubblica: 'N' });
  expect(await go('Intervento', true)).toEqual({ where: 'server' });
  expect([caseWith(onServer(), CASE)!.steps[0]!.praNote.map(({ note }) => note), await stepHere()]).toEqual([['Non perdere'], ['Intervento', 'A']]);
  await go('Verifica in ufficio', true);
  const [toClose] = await ways(true);
  connection.value = 'none'; // the page is still open
  const { head, step } = (await readCase(db, CASE))!;
  // `online` is still true although the connection is gone, so the server isn't called. The device
  // can't step in either, because the way closes the case.
  await expect(idPra_avanzaPratica(db, { head, active: step!, online: true, link: toClose! })).rejects.toThrow(text('mob.G_ImpossibileCaricareDati'));
  expect(await stepHere()).toEqual(['Verifica in ufficio', 'A']);
  connection.value = 'wifi';
  expect(await go('Chiusura', true)).toEqual({ where: 'closed' });
});

test.each([
  ['refused', 'Richiesta rifiutata'], ['lost', undefined],
] as const)('when the answer is %s, the device makes a step that needs no connection, and no other one', async (trouble, refusal) => {
  const [toIntervention] = await ways(true);
  // Only the call that advances is disturbed, so `prepare` still gets its answer.
  address.value = serverAddress([`${trouble}=avanzaPraticheOnline`]);
  const { head, step } = (await readCase(db, CASE))!;
  expect(await idPra_avanzaPratica(db, { head, active: step!, online: true, link: toIntervention! })).toEqual({ where: 'device', ...(refusal && { refusal }) });
  expect(await stepHere()).toEqual(['Intervento', 'A']);
  address.value = serverAddress();
  await sendCases(db, 1);
  // Two steps in both variants: the start and one Intervento. After a lost answer the
  // synchronisation must not add the same step twice.
  expect([stepThere(), caseWith(onServer(), CASE)!.steps.length]).toEqual(['Intervento', 2]);

  address.value = serverAddress([`${trouble}=avanzaPraticheOnline`]);
  // Verifica in ufficio needs a connection, so the device doesn't make the step and the error
  // reaches the caller.
  await expect(go('Verifica in ufficio', true)).rejects.toThrow(refusal ?? text('mob.G_ErroreSconosciuto'));
  expect(await stepHere()).toEqual(['Intervento', 'A']);
  const after = (await readCase(db, CASE))!;
  // Without a link the case is forwarded, which the device never does by itself. In the lost
  // variant the attempt before has reached the server, so `prepare` finds the case at another
  // step.
  await expect(idPra_avanzaPratica(db, { head: after.head, active: after.step!, online: true })).rejects.toThrow(refusal ?? text('mob.Pra_MovedMeanwhile'));
  // Steps made on the device are inserted without `id_pratiche_r`, so an empty result proves that
  // none is left behind.
  expect(await db.select(sql`SELECT 1 FROM pratiche_r WHERE id_pratiche_r IS NULL`)).toEqual([]);
});

test('on a dead line nobody waits for minutes before the device makes the step', async () => {
  const [toIntervention] = await ways(true);
  const { head, step } = (await readCase(db, CASE))!;
  // A request that never settles stands for the dead line.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  // Only `setTimeout` is replaced; other timing, such as `Date.now`, stays real.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  // Not awaited yet: the limit of 30,000 milliseconds in `prepare` runs out only when the fake
  // clock is moved on below. The device then makes the step, without a refusal to report.
  const moved = idPra_avanzaPratica(db, { head, active: step!, online: true, link: toIntervention! });
  await vi.advanceTimersByTimeAsync(30_000);
  vi.useRealTimers();
  expect([await moved, await stepHere()]).toEqual([{ where: 'device' }, ['Intervento', 'A']]);
});
