import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { minutesBetween, minutesOf } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { apriDettaglioEvento, idPla_caricaDettaglioPlanning, idPla_caricaPlanning } from '#planning/events.ts';
import '#planning/screens/event-detail.ts';
import { attempt } from '#ui/act.ts';
import { find, open } from '#ui/stack.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn } from '../../test/log-in.ts';
import { button, goBack, show } from '../../test/page.ts';
import { att_actionSheetCauR, att_apriAttivita, att_apriAttivitaInCorso, att_nuovaAttivita, startJobActivity } from './activities.ts';
import type { ActivityRecord, ActivityRow } from './records.ts';
import { newActivity } from './rules/header.ts';
import { draftOf, newRow, type RowDraft } from './rules/row.ts';
import { att_aggiornaStatoAttivitaSosp, runningRow } from './running.ts';
import { att_salvaAttivitaR } from './save.ts';
import './screens/activities.ts';
import './screens/activity-form.ts';
import './screens/activity-page.ts';
import './screens/row-editor.ts';
import { att_getAttivitaGiorno, att_getCfgAttivita, att_getDettaglioAttivita } from './server.ts';

const DAY = 86_400_000;

beforeEach(async () => {
  await logIn(db);
  company.value = { ...company.value, id: 1, modules: ['_CONS'], settings: { id_utente: '7' } };
  await att_getCfgAttivita(db);
});

const yesterdays = async (): Promise<{ header: ActivityRecord; row: ActivityRow }> => {
  const [header] = await att_getAttivitaGiorno(db, Date.now() - DAY);
  return { header: header!, row: (await att_getDettaglioAttivita(db, header!.id_att_t))[0]! };
};

/** Ends the row that runs since yesterday, as the user would. */
async function endYesterdays(): Promise<void> {
  await button(text('mob.G_Ok')).click();
  await expect.poll(() => find('attivitaInsR')).toBeDefined();
  await button(text('mob.Att_TempoTot')).click();
  for (const key of ['0', '1', '3', '0']) await page.getByRole('button', { name: key, exact: true }).click();
  document.querySelector<HTMLElement>('.key.ok')!.click();
  await expect.poll(() => find('numpad2')).toBeUndefined();
  await button(text('mob.Att_Salva')).click();
}

test('a row that runs since yesterday is ended on its own day before something else starts', async () => {
  const started = att_nuovaAttivita(db);
  await endYesterdays();
  await expect.poll(() => find('attivitaInsT')).toBeDefined();
  const { row } = await yesterdays();
  expect(row.tot_minuti).toBe(90);
  expect(row.dt_fi! - row.dt_ini).toBe(90 * 60_000);
  expect(runningRow()).toBeUndefined();
  find('attivitaInsT')!.close();
  expect(await started).toBe(false);
});

test('whoever leaves the row that must end first starts nothing else', async () => {
  const started = att_nuovaAttivita(db);
  await button(text('mob.G_Ok')).click();
  await expect.poll(() => find('attivitaInsR')).toBeDefined();
  find('attivitaInsR')!.close();
  expect(await started).toBe(false);
  expect(runningRow()).toBeDefined();
});

/** An activity of today, and a new row that starts at a time. */
async function today(start = minutesOf(Date.now())): Promise<{ header: ActivityRecord; draft: RowDraft }> {
  const header = (await att_getAttivitaGiorno(db, Date.now())).find(({ tp }) => tp === 'E')!;
  const { cau_rigo } = await att_getCfgAttivita(db);
  const draft = newRow(cau_rigo![0]!, header.dt_ini, Date.now());
  return { header, draft: { ...draft, times: { ...draft.times, start } } };
}

/** Ends yesterday's row without the screens. */
async function nothingRuns(end = 1080): Promise<void> {
  const { header, row } = await yesterdays();
  const { cau_rigo } = await att_getCfgAttivita(db);
  const draft = newRow(cau_rigo![0]!, header.dt_ini, 0);
  await att_salvaAttivitaR(db, header, { ...draft, id: row.id_att_r, times: { ...draft.times, start: 990, end, duration: end - 990 } });
}

test('a new row ends the one that runs, if the user agrees', async () => {
  await nothingRuns();
  const first = await today(0);
  await att_salvaAttivitaR(db, first.header, first.draft);
  expect(runningRow()).toBeDefined();
  const second = await today();
  const refused = att_salvaAttivitaR(db, second.header, second.draft);
  await button(text('mob.G_No')).click();
  expect(await refused).toBeUndefined();
  const next = att_salvaAttivitaR(db, second.header, second.draft);
  await button(text('mob.G_Yes')).click();
  expect(await next).toBe(second.header.id_att_t);
  const rows = await att_getDettaglioAttivita(db, second.header.id_att_t);
  const ended = rows.find(({ id_att_r, dt_ini }) => minutesOf(dt_ini) === 0 && id_att_r > 4)!;
  expect(ended.tot_minuti).toBe(minutesBetween(ended.dt_ini, 0, second.draft.times.start || 1));
  expect(runningRow()?.id_att_r).toBe(rows.at(-1)!.id_att_r);
});

test('a row that is ended on another device while the user is asked about it keeps its end', async () => {
  await nothingRuns();
  const [{ header, draft }, next] = [await today(0), await today()];
  await att_salvaAttivitaR(db, header, draft);
  const { id_att_r: id } = runningRow()!;
  const started = att_salvaAttivitaR(db, header, next.draft);
  await expect.element(button(text('mob.G_Yes'))).toBeVisible();
  await att_salvaAttivitaR(db, header, { ...draft, attempts: undefined, id, times: { ...draft.times, end: 1, duration: 1 } });
  await button(text('mob.G_Yes')).click();
  await started;
  const rows = await att_getDettaglioAttivita(db, header.id_att_t);
  expect(rows.find((row) => row.id_att_r === id)?.tot_minuti).toBe(1);
});

test('if the server cannot say what runs, the last known row stays, but not in another company', async () => {
  await att_aggiornaStatoAttivitaSosp(db);
  address.value = serverAddress(['refused=getAttivitaSosp']);
  await expect(att_aggiornaStatoAttivitaSosp(db)).rejects.toThrow(`${text('mob.G_ImpossibileCaricareDati')} Richiesta rifiutata`);
  expect(runningRow()).toBeDefined();
  company.value = { ...company.value, id: 2 };
  expect(runningRow()).toBeUndefined();
});

test('a row still runs when the user comes back from another company, in which nothing runs', async () => {
  await att_aggiornaStatoAttivitaSosp(db);
  company.value = { ...company.value, id: 2 };
  expect(await att_aggiornaStatoAttivitaSosp(db)).toBeUndefined();
  company.value = { ...company.value, id: 1 };
  expect(runningRow()).toBeDefined();
});

/** Chooses the cause of a new row, and starts it. The answer gets lost. */
async function startUnanswered(): Promise<void> {
  await button('Lavoro ordinario').click();
  await page.getByLabelText(text('mob.Att_Note')).fill('#lost');
  await button(text('mob.Att_Avvia')).click();
  await button(text('mob.G_Ok')).click();
}

test.each(['an existing', 'a new'])('if the answer about a row of %s activity is lost, the next try does not store it again', async (which) => {
  await nothingRuns();
  const { header: { id_att_t, ...fields } } = await today();
  const config = await att_getCfgAttivita(db);
  const stored = async (): Promise<number> => {
    const activities = await att_getAttivitaGiorno(db, Date.now());
    return (await Promise.all(activities.map(async (each) => att_getDettaglioAttivita(db, each.id_att_t)))).flat().length;
  };
  const before = await stored();
  const started = att_actionSheetCauR(db, { ...fields, config, attempts: {}, ...(which === 'an existing' && { id_att_t }) });
  await startUnanswered();
  await button(text('mob.Att_Avvia')).click();
  const id = await started;
  expect(runningRow()).toMatchObject({ id_att_t: id, note: '#lost' });
  expect(await stored()).toBe(before + 1);
});

test('a row that was not stored at first does not take the place of one that a colleague has added since', async () => {
  await nothingRuns();
  const { header, draft } = await today();
  const lasting = (start: number): RowDraft => ({ ...draft, times: { ...draft.times, start, end: start + 60, duration: 60 } });
  address.value = serverAddress(['refused=creaAttivitaR']);
  await expect(att_salvaAttivitaR(db, header, lasting(480))).rejects.toThrow('Richiesta rifiutata');
  address.value = serverAddress();
  await att_salvaAttivitaR(db, header, { ...lasting(600), attempts: {} });
  await att_salvaAttivitaR(db, header, lasting(480));
  const rows = await att_getDettaglioAttivita(db, header.id_att_t);
  expect(rows.slice(-2).map(({ dt_ini }) => minutesOf(dt_ini))).toEqual([600, 480]);
});

test('a new activity whose answer is lost is stored once, for the customer that the user has corrected since', async () => {
  await nothingRuns();
  const { header: { id_att_t: _, ...header }, draft } = await today(480);
  const row = { ...draft, note: '#lost', times: { ...draft.times, end: 540, duration: 60 } };
  const before = (await att_getAttivitaGiorno(db, Date.now())).length;
  const activity = { ...header, attempts: {} };
  await expect(att_salvaAttivitaR(db, activity, row)).rejects.toThrow(text('mob.G_ImpossibileSalvareAtt'));
  await att_salvaAttivitaR(db, { ...activity, id_ele: '102' }, row);
  const after = await att_getAttivitaGiorno(db, Date.now());
  expect([after.length, after.at(-1)!.id_ele]).toEqual([before + 1, '102']);
  expect(await att_getDettaglioAttivita(db, after.at(-1)!.id_att_t)).toHaveLength(1);
});

test('whoever gives up a new activity whose answer was lost can leave its form', async () => {
  await nothingRuns();
  const { header: { id_att_t: _, ...header } } = await today();
  show();
  void open('attivitaInsT', { ...newActivity(await att_getCfgAttivita(db), Date.now()), ...header });
  await button(text('mob.Att_Continua')).click();
  await startUnanswered();
  for (const form of ['attivitaInsR', 'attivitaInsT'] as const) {
    void goBack();
    await button(text('mob.Doc_Esci')).click();
    await expect.poll(() => find(form)).toBeUndefined();
  }
});

test('the banner leads to the running activity from the page of another one', async () => {
  await att_aggiornaStatoAttivitaSosp(db);
  void open('attivitaList', {});
  await page.getByRole('button', { name: /Intervento/ }).click();
  await expect.element(page.getByText('14 km')).toBeVisible();
  void att_apriAttivitaInCorso(db);
  await expect.element(page.getByText('Funi 3 e 4')).toBeVisible();
  await expect.element(button(text('mob.Att_Chiudi'))).toBeVisible();
});

test('an activity stays under its row with unsaved text if the user does not want to leave it for the running one', async () => {
  await att_aggiornaStatoAttivitaSosp(db);
  void open('attivitaList', {});
  await page.getByRole('button', { name: /Intervento/ }).click();
  await button(/^Viaggio/).click();
  await page.getByLabelText(text('mob.Att_Note')).fill('Unsaved');
  void att_apriAttivitaInCorso(db);
  await button(text('mob.G_Annulla')).click();
  await expect.element(page.getByText('14 km')).toBeInTheDocument();
  await expect.element(page.getByLabelText(text('mob.Att_Note'))).toHaveValue('Unsaved');
});

test('changes of a row add up, although the rows could not be loaded in between and the office has corrected it while it was open', async () => {
  await nothingRuns();
  const { header } = await yesterdays();
  void att_apriAttivita(db, { ...header, config: {} });
  const change = async (label: string, entry: string, meanwhile: () => unknown): Promise<void> => {
    await button(/16:30$/).click();
    await page.getByLabelText(label).fill(entry);
    await meanwhile();
    await button(text('mob.Att_Salva')).click();
  };
  await change(text('mob.Att_Note'), 'Funi', () => { address.value = serverAddress(['refused-again=getAttivitaR']); }); // the first time is part of the save
  await button(text('mob.G_Ok')).click();
  address.value = serverAddress();
  await change(text('mob.Att_Note'), 'Funi sostituite', async () => {
    const { row } = await yesterdays();
    expect(row.note).toBe('Funi');
    await att_salvaAttivitaR(db, header, { ...draftOf(row, {}, Date.now()), km: '7' });
  });
  await expect.element(page.getByText('Funi sostituite')).toBeVisible();
  await expect.element(page.getByText('7 km')).toBeVisible();
});

test('the first activity of an event is not started twice, although the event could not be loaded after it', async () => {
  await nothingRuns();
  const { events } = await idPla_caricaPlanning(db, { first: Date.now() });
  void apriDettaglioEvento(db, events.find(({ titolo }) => titolo?.includes('Ammodernamento'))!);
  await button(text('mob.Plan_Attivita')).click();
  await button(text('mob.Att_Continua')).click();
  await button('Lavoro ordinario').click();
  address.value = serverAddress(['refused=getDettaglioEvento']);
  await button(text('mob.Att_Avvia')).click();
  await expect.poll(() => find('attivitaPanel')).toBeDefined();
  await goBack();
  await button(text('mob.G_Ok')).click();
  address.value = serverAddress();
  await button(text('mob.Plan_Attivita')).click();
  await expect.poll(() => find('attivitaList')).toBeDefined();
});

test('the work for an event is for the customer that it has now, not for the one that was shown', async () => {
  await nothingRuns();
  const { events } = await idPla_caricaPlanning(db, { first: Date.now() });
  const event = await idPla_caricaDettaglioPlanning(db, events.find(({ titolo }) => titolo?.includes('Ammodernamento'))!);
  void att_nuovaAttivita(db, { ...event, id_anag: '101' });
  await expect.poll(() => find('attivitaInsT')?.params.id_ele).toBe(event.id_anag);
});

test('on its second day the work for an event starts at once', async () => {
  await nothingRuns();
  void att_nuovaAttivita(db, { dtIni: Date.now() - DAY, dtFin: Date.now() + DAY, tp_att_def: 'E', sot_att_def: 1, id_anag: '104' });
  await button(text('mob.Att_Continua')).click();
  await button('Lavoro ordinario').click();
  await button(text('mob.Att_Avvia')).click();
  await expect.poll(() => find('attivitaPanel')).toBeDefined();
  expect(runningRow()).toBeDefined();
});

test('a row that lasts until the end of the day is shown with 24:00', async () => {
  await nothingRuns(1440);
  void att_apriAttivita(db, { ...(await yesterdays()).header, config: {} });
  await expect.element(page.getByText('16:30 - 24:00')).toBeVisible();
});

test('nobody can end what a colleague is doing, but everybody what he does himself', async () => {
  await nothingRuns();
  const { header, draft } = await today();
  const own = { ...draft, note: 'My own' };
  address.value = serverAddress(['refused=creaAttivitaR']);
  await expect(att_salvaAttivitaR(db, header, own)).rejects.toThrow('Richiesta rifiutata');
  address.value = serverAddress();
  for (const [user, row] of [['3', { ...draft, note: 'Of a colleague', attempts: {} }], ['7', own]] as const) { // both start at the same time
    company.value = { ...company.value, settings: { id_utente: user } };
    await att_salvaAttivitaR(db, header, row);
  }
  void att_apriAttivita(db, { ...header, config: {} });
  await expect.element(page.getByText('My own')).toBeVisible();
  const canOpen = (note: string): boolean => page.getByText(note).element().closest('.row')!.querySelector('button') !== null;
  expect(['Of a colleague', 'My own'].map(canOpen)).toEqual([false, true]);
});

test('a job activity can be started only while its event lasts', async () => {
  void attempt(() => startJobActivity(db, { id_eve: 1, dtIni: Date.now() - 3 * DAY, dtFin: Date.now() - 2 * DAY }, { id_comm: 7, id_comm_lav: 1 }));
  await expect.element(page.getByText(text('mob.Att_ImpAvviareSuAltraData'))).toBeVisible();
});
