import { beforeEach, expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { unsentWork } from '#core/company/unsent.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { caseIds, casesOf, caseWith, changeCase } from '../../../backoffice/cases/demo.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { answerAlerts, answerSheets } from '../../../test/alerts.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { currentId } from '../current-id.ts';
import { downloadCases } from '../download/run.ts';
import { idPra_salvaModifichePratica, idPra_salvaNuovaPratica } from '../edit/save-case.ts';
import { idPra_salvaNotaPratica } from '../edit/save-note.ts';
import { sendCases } from '../upload/send.ts';
import { idPra_avanzaPratica } from '../workflow/advance.ts';
import { idPra_getNextSteps } from '../workflow/next-steps.ts';
import { readCase } from './read.ts';
import { refreshCase } from './refresh.ts';
import { settle } from './unsettled.ts';

let db: Database;
beforeEach(async () => {
  db = await newDevice();
  await downloadCases(db, 1, { subjects: false });
});

/** Opens a case as its page does, and returns what becomes of it. */
async function open(id: number): Promise<string | undefined> {
  const refreshed = await refreshCase(db, 1, id);
  const outcome = await settle(db, (await readCase(db, currentId(id)))!.head, refreshed);
  return outcome === 'again' ? open(id) : outcome ?? (refreshed.online ? 'online' : 'offline');
}

test('a step that the server refuses can be dropped: the case is as on the server again, and keeps its notes', async () => {
  const id = 100_010;
  const { head, step } = (await readCase(db, id))!;
  const { links } = await idPra_getNextSteps(db, head, step!, false);
  await idPra_avanzaPratica(db, { head, active: step!, online: false, link: links.find(({ titolo_r }) => titolo_r === 'Chiusura')! });
  await idPra_salvaNotaPratica(db, (await readCase(db, id))!.step!, { note: 'Da non perdere', pubblica: 'S' });
  await idPra_salvaModifichePratica(db, head.id_pra_t_app, { titolo: 'Mio titolo' });
  changeCase(onServer(), id, (one) => { one.fields = { ...one.fields, desc: 'Dall’ufficio' }; });

  const asked = answerAlerts('keep');
  expect([await open(id), asked.mock.calls[0]![0]!.message]).toEqual(['offline', 'Solo l’ufficio può chiudere una pratica senza intervento']);
  answerAlerts('drop');
  expect(await open(id)).toBe('online');
  expect(await readCase(db, id)).toMatchObject({ head: { titolo: 'Mio titolo', descrizione: 'Dall’ufficio' }, step: { titolo_wf_r: step!.titolo_wf_r }, notes: [{ note: 'Da non perdere', tp_mod: null }] });
  expect(await unsentWork(db)).toEqual([]);
});

test('a title that the server refuses is dropped without the steps that were made here: they are sent then', async () => {
  const { head, step } = (await readCase(db, 100_001))!;
  await idPra_avanzaPratica(db, { head, active: step!, online: false, note: 'Sul posto', link: { id_wf_r_to: 101, titolo_r: 'Intervento', offline: 'S' } });
  await idPra_salvaModifichePratica(db, head.id_pra_t_app, { titolo: '#refuse' });
  answerAlerts('drop');
  expect(await open(100_001)).toBe('online');
  expect(await readCase(db, 100_001)).toMatchObject({ head: { titolo: head.titolo }, step: { titolo_wf_r: 'Intervento', note: 'Sul posto' } });
});

test('a new case that the server refuses can be deleted', async () => {
  const id = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: '#refuse', id_soggetto: '104' });
  answerAlerts('keep');
  expect(await open(id)).toBe('offline');
  answerAlerts('drop');
  expect([await open(id), await unsentWork(db)]).toEqual(['gone', []]);
});

test.each([['it is that one', 0, 1], ['it is none', 1, 2]])('when the office has reworded a case whose answer was lost, a synchronisation waits until the user says: %s', async (_, answer, added) => {
  const before = caseIds(onServer()).length;
  const id = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Guasto', id_soggetto: '104' });
  address.value = serverAddress(['lost=creaPratica']);
  await expect(sendCases(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  address.value = serverAddress();
  changeCase(onServer(), caseIds(onServer()).at(-1)!, (one) => { one.fields = { ...one.fields, titolo: 'Porta bloccata', cls1Id: 110 }; });
  await idPra_salvaModifichePratica(db, (await readCase(db, id))!.head.id_pra_t_app, { priorita: '4' });

  for (let i = 0; i < 2; i++) { // the second time the device has that case, too
    expect(await sendCases(db, 1)).toEqual({ cases: [`Guasto: ${text('mob.Pra_MaybeArrived')}`], notes: [] });
    await downloadCases(db, 1, { since: Date.now(), subjects: false });
  }
  const asked = answerSheets();
  expect([await open(id), caseIds(onServer()).length]).toEqual(['offline', before + 1]);
  expect(asked.mock.calls[0]![0]!.buttons).toHaveLength(3); // that case, none, and cancel
  answerSheets(answer);
  expect(await open(id)).toBe('online');
  await sendCases(db, 1); // the priority
  expect([caseIds(onServer()).length, casesOf(onServer()).at(-1)!.fields.prior, await unsentWork(db)]).toEqual([before + added, '4', []]);
});

test.each([['refused', 'gone', 0], ['lost', 'online', 1]] as const)('work on a case that the office has taken away is dropped only after the server has refused it: %s', async (trouble, outcome, left) => {
  caseWith(onServer(), 100_002)!.gone = true;
  await db.run(sql`INSERT INTO pratiche_art (id_pratica_t, id_articolo, sn_modificato, whenlog) VALUES (100002, 1498, 'S', 1)`);
  address.value = serverAddress([`${trouble}=inviaPraticheArt`]);
  answerAlerts('drop');
  expect([await open(100_002), await db.select(sql`SELECT 1 FROM pratiche_art`)]).toEqual([outcome, Array.from({ length: left }, () => expect.anything())]);
});
