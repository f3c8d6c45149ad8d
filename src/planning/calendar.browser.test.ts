import { signal, type Signal } from '@preact/signals-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { dateText, daysAfter, momentAt } from '#base/dates.ts';
import { asSent } from '#base/reading.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { SubjectMatch } from '#contacts/picker/search.ts';
import '#contacts/picker/screens/subject-picker.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { attempt } from '#ui/act.ts';
import { find, open } from '#ui/stack.ts';
import { logIn } from '../../test/log-in.ts';
import { button, goBack } from '../../test/page.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { idPla_creaEvento, idPla_editEvento, withPlaces } from './edit.ts';
import { apriDettaglioEvento, idPla_caricaDettaglioPlanning, idPla_caricaPlanning } from './events.ts';
import { openParticipantSearch, removeParticipant } from './participants.ts';
import type { EventList } from './parts/event-list.ts';
import type { PlanningEventItem } from './records.ts';
import { toEdit, withCause, type EditedEvent } from './rules/edit.ts';
import { participantsOf, withParticipant } from './rules/participants.ts';
import { sentEvent } from './rules/save.ts';
import './screens/calendar-filter.ts';
import './screens/calendar.ts';
import './screens/event-detail.ts';
import './screens/event-form.ts';
import './screens/overlaps.ts';
import './screens/participant-search.ts';
import { askPlanning } from './server.ts';
import { recentCalendars, showCalendar, shownCalendar } from './shown-calendar.ts';

const today = new Date().setHours(0, 0, 0, 0);

beforeEach(async () => {
  await logIn(db);
  company.value = { ...company.value, id: 1, modules: ['_PLAN'], settings: { id_utente: '7', SNDOC: 'S', SNORD: 'S', RFIDB: 'N' } };
});

/** The event of today with this word in its text. */
const eventWith = async (word: string): Promise<PlanningEventItem> =>
  (await idPla_caricaPlanning(db, { first: today })).events.find(({ descriz }) => descriz?.includes(word))!;

test('whoever leafs faster than the server answers ends on the day that is shown', async () => {
  const asked: string[] = [];
  const { fetch } = window;
  window.fetch = async (request, init) => {
    const url = request as string;
    if (!url.endsWith('getEventi')) return fetch(url, init);
    const number = asked.push(url);
    const response = await fetch(url, init);
    await new Promise((resolve) => { setTimeout(resolve, number === 2 ? 600 : 0); }); // the answer for tomorrow comes last
    return response;
  };
  try {
    void open('PlanningPanel');
    await expect.element(page.getByText('Ritiro chiavi')).toBeVisible();
    await button(text('mob.G_NextDay')).click();
    await button(text('mob.G_PreviousDay')).click();
    await expect.poll(() => asked.length).toBe(3);
    await new Promise((resolve) => { setTimeout(resolve, 800); });
    await expect.element(page.getByText('Ritiro chiavi')).toBeVisible();
    await expect.element(button(new RegExp(dateText(today)))).toBeVisible();
  } finally {
    window.fetch = fetch;
  }
});

test('a calendar that does not load says why, and can be loaded again', async () => {
  address.value = serverAddress(['refused=getEventi']);
  void open('PlanningPanel');
  await expect.element(page.getByText('PLAN - 1 - Richiesta rifiutata')).toBeVisible();
  address.value = serverAddress();
  await button(text('mob.G_Riprova')).click();
  await expect.element(page.getByText('Ritiro chiavi')).toBeVisible();
});

test('of thousands of events only those close to the screen are drawn, and all can be reached', async () => {
  address.value = serverAddress(['large']);
  void open('PlanningPanel');
  await button(text('mob.G_Month')).click();
  shownCalendar.value = { kind: 'grp', idrecord: '501', descrizione: 'Tecnici', what_can_see: 2 };
  const list = (): EventList | null => document.querySelector<EventList>('event-list');
  await expect.poll(() => list()?.rows.length).toBeGreaterThan(3000);
  expect(list()!.querySelectorAll('.row').length).toBeLessThan(100);
  const lastDrawn = (): string | null => {
    list()!.closest('.scroll')!.scrollTo(0, 1e9);
    return [...list()!.querySelectorAll('.row-title')].at(-1)!.textContent;
  };
  await expect.poll(lastDrawn).toBe(list()!.rows.findLast(({ event }) => event)!.event!.descriz);
});

/** Opens the form for a new event, and fills it. */
async function newEvent(start: number, entries: Partial<EditedEvent>): Promise<Signal<EditedEvent>> {
  void idPla_creaEvento(db, start);
  await expect.poll(() => find('PlanningEditEvento')).toBeDefined();
  const event = find('PlanningEditEvento')!.params;
  event.value = { ...event.value, id_caus: 3, ...entries };
  return event;
}

test('an event at an occupied hour is saved only after the user has agreed, each time anew', async () => {
  const { value: event } = await newEvent(momentAt(today, 9 * 60), { titolo: 'Lunch', dtFin: momentAt(today, 10 * 60) });
  await button(text('mob.Plan_Salva')).click();
  await expect.element(page.getByText('Sopralluogo preventivo')).toBeVisible();
  await button(text('mob.Plan_Annulla')).click();
  expect(await eventWith('Lunch')).toBeUndefined();
  await button(text('mob.Plan_Salva')).click();
  await button(text('mob.Plan_Conferma')).click();
  await expect.poll(() => find('PlanningEditEvento')).toBeUndefined();
  expect(await eventWith('Lunch')).toMatchObject({ dtIni: event.dtIni, dtFin: event.dtFin });
});

test('what an event lacks is marked until a search has found it', async () => {
  const event = await newEvent(momentAt(today, 6 * 60), { id_caus: 2, titolo: 'Lift', utenti: [], dtFin: momentAt(today, 7 * 60) });
  const isMarkedAfterSave = async (field: string): Promise<void> => {
    await button(text('mob.Plan_Salva')).click();
    await button(text('mob.G_Ok')).click();
    await expect.poll(marked).toBe(field);
  };
  const marked = (): string | undefined => document.querySelector<HTMLElement>('.ion-invalid')?.dataset.field;
  await isMarkedAfterSave('id_anag');
  await button(new RegExp(text('mob.Plan_SoggettoProspect'))).click();
  await expect.poll(() => find('ricercaSoggettiProspect')).toBeDefined();
  find('ricercaSoggettiProspect')!.close({ id_ele: '101', tp_ele: 'S', cod_ele: '000101', rag_soc_1: 'Orsini' } as SubjectMatch);
  await expect.poll(marked).toBeUndefined();
  await isMarkedAfterSave('utenti');
  event.value = withParticipant(event.value, 'ute', { idrecord: '7', descrizione: 'Anna' });
  await expect.poll(marked).toBeUndefined();
});

test("the usual customer of a cause is shown, and everything for an event of another company is searched there", async () => {
  const config = { eve_causali: [{ id_eve_cau: 1, eve_des_cau: 'Presence', id_ele: '104', cod_ele: 'C104', rag_soc_1: 'Alfa', tp_anag: 'S', tp_luogo: 'SS' }] };
  const asked = vi.spyOn(window, 'fetch');
  const event = await withPlaces(db, withCause({ config, dtIni: today, ditta: 2, cod_tipo: 'L' }, 1));
  expect(event).toMatchObject({ id_anag: '104', anag: 'C104 - Alfa', tp_luogo: 'SS', id_luogo: '104' });
  void openParticipantSearch(db, signal(event), 'ris');
  await page.getByRole('searchbox').fill('Paranco');
  await userEvent.keyboard('{Enter}');
  await expect.element(button(/Paranco/)).toBeVisible();
  find('PlanningRicercaUtentiRisorse')!.close();
  await expect.poll(() => find('PlanningRicercaUtentiRisorse')).toBeUndefined();
  void openParticipantSearch(db, signal(event), 'cont');
  await page.getByRole('searchbox').click();
  await userEvent.keyboard('{Enter}');
  const companies = (): unknown[] => asked.mock.calls.map(([, init]) => JSON.parse(init!.body as string).docIn[0].aziende);
  await expect.poll(companies).toEqual([2, '2', '2', '2']);
});

test('a new event whose answer is lost is stored once, and another one with the same times stays as it is', async () => {
  const stored = async () => (await idPla_caricaPlanning(db, { first: today })).events;
  const before = new Set((await stored()).map(({ idEve }) => idEve));
  const save = async (): Promise<Signal<EditedEvent>> => {
    const event = await newEvent(today, { orario: 'I', tp_luogo: '00', luogo: 'Magazzino' });
    event.value = { ...event.value, config: { ...event.value.config, EVCOB: '' } };
    await button(text('mob.Plan_Salva')).click();
    return event;
  };
  await save();
  await expect.poll(() => find('PlanningEditEvento')).toBeUndefined();
  address.value = serverAddress(['lost-once=setEvento']);
  const event = await save();
  await button(text('mob.G_Ok')).click();
  event.value = { ...event.value, titolo: 'Inventario' };
  await button(text('mob.Plan_Salva')).click();
  await expect.poll(() => find('PlanningEditEvento')).toBeUndefined();
  expect((await stored()).filter(({ idEve }) => !before.has(idEve)).map(({ titolo }) => titolo ?? '')).toEqual(['', 'Inventario']);
});

test('an event of several whole days keeps them when it is saved again, also if the server sends times as texts, and is deleted in its form', async () => {
  address.value = serverAddress(['otherwise']);
  const before = await eventWith('Reperibilità');
  void apriDettaglioEvento(db, before);
  await button(text('mob.Plan_modificaEvento')).click();
  await page.getByLabelText(text('mob.Plan_Descrizione')).fill('Turno di notte');
  await button(text('mob.Plan_Salva')).click();
  await expect.element(page.getByText('Turno di notte')).toBeVisible();
  const { dtIni, dtFin } = await eventWith('Reperibilità');
  expect([dtIni, dateText(dtFin!)]).toEqual([before.dtIni, dateText(before.dtFin!)]);
  await button(text('mob.Plan_modificaEvento')).click();
  await button(text('mob.Plan_Elimina')).click();
  await page.getByRole('alertdialog').getByRole('button', { name: text('mob.Plan_Elimina') }).click();
  await expect.poll(() => find('PlanningDetailPanel')).toBeUndefined();
  expect(await eventWith('Reperibilità')).toBeUndefined();
});

/** Changes the open event. */
async function change(label: TextKey, entry: string, meanwhile = async () => {}): Promise<void> {
  await button(text('mob.Plan_modificaEvento')).click();
  await page.getByLabelText(text(label)).fill(entry);
  await meanwhile();
  await button(text('mob.Plan_Salva')).click();
}

/** Changes an event in the office. */
async function changeInOffice(listed: PlanningEventItem, changes: (event: EditedEvent) => Partial<EditedEvent>): Promise<void> {
  const event = toEdit(await idPla_caricaDettaglioPlanning(db, listed), {});
  await askPlanning(db, 'setEvento', sentEvent({ ...event, ...changes(event) }, true), asSent);
}

test('changes of an event add up, although it could not be loaded in between and the office has changed it while its form was open', async () => {
  const before = await eventWith('Reperibilità');
  void apriDettaglioEvento(db, before);
  await change('mob.Plan_Titolo', 'Turno', async () => { address.value = serverAddress(['refused-again=getDettaglioEvento']); }); // the first time is part of the save
  await button(text('mob.G_Ok')).click();
  address.value = serverAddress();
  const dtIni = daysAfter(before.dtIni, 1);
  await change('mob.Plan_Descrizione', 'Di notte', () => changeInOffice(before, ({ utenti }) => ({ dtIni, utenti: [...utenti!, { id_ute_eve: '3' }] })));
  await expect.element(page.getByText('Di notte')).toBeVisible();
  const { utenti, ...after } = await idPla_caricaDettaglioPlanning(db, before);
  expect(after).toMatchObject({ titolo: 'Turno', descr: 'Di notte', dtIni });
  expect(utenti!.map(({ id_ute_eve }) => id_ute_eve).toSorted()).toEqual(['3', '7']);
});

test('what the office changes in an event while the user is asked about another one at the same time stays', async () => {
  const listed = await eventWith('Ritiro chiavi');
  void idPla_editEvento(db, { ...listed, id_eve: listed.idEve });
  await expect.poll(() => find('PlanningEditEvento')).toBeDefined();
  const event = find('PlanningEditEvento')!.params;
  event.value = { ...event.value, dtFin: momentAt(today, 9 * 60) };
  await button(text('mob.Plan_Salva')).click();
  await expect.element(button(text('mob.Plan_Conferma'))).toBeVisible();
  await changeInOffice(listed, () => ({ titolo: 'Ritiro badge' }));
  await button(text('mob.Plan_Conferma')).click();
  await expect.poll(() => find('PlanningEditEvento')).toBeUndefined();
  expect(await eventWith('Ritiro badge')).toMatchObject({ idEve: listed.idEve, dtFin: event.value.dtFin });
});

test('an event for another customer leaves the address of the one before, although the places of the new one do not load until he is chosen again', async () => {
  const listed = await eventWith('Ritiro chiavi');
  void idPla_editEvento(db, { ...listed, id_eve: listed.idEve });
  await expect.poll(() => find('PlanningEditEvento')).toBeDefined();
  const choose = async (): Promise<void> => {
    await button(new RegExp(text('mob.Plan_SoggettoProspect'))).click();
    await expect.poll(() => find('ricercaSoggettiProspect')).toBeDefined();
    find('ricercaSoggettiProspect')!.close({ id_ele: '101', tp_ele: 'S', cod_ele: '000101', rag_soc_1: 'Orsini' } as SubjectMatch);
  };
  address.value = serverAddress(['refused=getCfgPlanning']);
  await choose();
  await button(text('mob.G_Ok')).click();
  const event = find('PlanningEditEvento')!.params;
  expect(event.value).toMatchObject({ id_anag: '101', id_luogo: undefined });
  address.value = serverAddress();
  await choose();
  await expect.poll(() => event.value.config.luoghi?.[0]?.luogoTipoEvento).toBe('SS-101');
});

test("an event in a colleague's calendar that can't be changed says why", async () => {
  showCalendar('ute', { idrecord: '3' });
  const { events: [event] } = await idPla_caricaPlanning(db, { calendar: shownCalendar.value, first: daysAfter(today, -7), last: today });
  address.value = serverAddress(['refused=getDettaglioEvento']);
  await expect(idPla_editEvento(db, { ...event!, id_eve: event!.idEve })).rejects.toThrow('PLAN - 3 - Richiesta rifiutata');
});

test.each(['deletes it again', 'goes back'])('an event whose deletion had no answer is gone when the user %s', async (way) => {
  const event = await eventWith('Reperibilità');
  void apriDettaglioEvento(db, event);
  await button(text('mob.Plan_modificaEvento')).click();
  const discard = async (): Promise<void> => {
    await button(text('mob.Plan_Elimina')).click();
    await page.getByRole('alertdialog').getByRole('button', { name: text('mob.Plan_Elimina') }).click();
  };
  address.value = serverAddress(['lost-once=cancellaEvento']);
  await discard();
  await button(text('mob.G_Ok')).click();
  await (way === 'goes back' ? goBack() : discard());
  await expect.poll(() => find('PlanningEditEvento') ?? find('PlanningDetailPanel')).toBeUndefined();
});

test('an event stays in its form if the user does not want to leave it for one that a notification has opened', async () => {
  const [own, notified] = [await eventWith('Ritiro chiavi'), await eventWith('Sopralluogo')];
  void apriDettaglioEvento(db, own);
  for (const event of [own, notified]) {
    if (event === notified) void apriDettaglioEvento(db, notified);
    await expect.element(page.getByText(event.titolo!)).toBeVisible();
    await button(text('mob.G_Menu')).last().click();
    await page.getByRole('menuitem', { name: text('mob.Plan_modificaEvento') }).click();
    if (event === own) await page.getByLabelText(text('mob.Plan_Titolo')).fill('Unsaved');
  }
  await button(text('mob.G_Annulla')).click();
  find('PlanningDetailPanel')!.close();
  await expect.element(page.getByLabelText(text('mob.Plan_Titolo'))).toHaveValue('Unsaved');
});

test('a save that is refused keeps the form with its entries', async () => {
  const event = await newEvent(momentAt(today, 20 * 60), { titolo: '#refuse', dtFin: momentAt(today, 21 * 60) });
  await button(text('mob.Plan_Salva')).click();
  await expect.element(page.getByText('Richiesta rifiutata')).toBeVisible();
  await button(text('mob.G_Ok')).click();
  expect(event.value.titolo).toBe('#refuse');
  expect(find('PlanningEditEvento')).toBeDefined();
});

test("an event of another company is asked from that company, and the user may do no more than its list allows", async () => {
  const event = await eventWith('Collaudo');
  expect(event).toMatchObject({ ditta: 2, visual: 1 });
  void apriDettaglioEvento(db, event);
  await expect.element(page.getByText('Collaudo')).toBeVisible();
  expect(find('PlanningDetailPanel')!.params).toMatchObject({ ditta: 2, visual: 1, aree_all: [{ descrizione: 'Foto' }, { descrizione: 'Verbali' }] });
  const hidden = await eventWith('Permesso');
  void attempt(() => apriDettaglioEvento(db, hidden));
  await expect.element(page.getByText(text('mob.Plan_ImpVisualDettaglio'))).toBeVisible();
});

test('a user who leaves a reserved event is asked, and it is reserved no longer', async () => {
  const utenti = [{ id_ute_eve: '7', des: 'Anna', what_can_see: 2 }, { id_ute_eve: '2', des: 'Aldo', what_can_see: 1 }];
  const event: EditedEvent = { config: {}, dtIni: today, riservato: 'S', utenti };
  const [anna, aldo] = participantsOf(event, 'ute');
  expect(await removeParticipant(event, 'ute', aldo!)).toBe(event);
  const asked = removeParticipant(event, 'ute', anna!);
  await button(text('mob.G_No')).click();
  expect(await asked).toBe(event);
  const again = removeParticipant(event, 'ute', anna!);
  await button(text('mob.G_Yes')).click();
  expect(await again).toMatchObject({ utenti: [{ des: 'Aldo' }], riservato: 'N' });
});

test('the last ten calendars are kept, and one that the user may no longer see is not shown', async () => {
  for (let id = 1; id <= 11; id++) showCalendar('ute', { idrecord: `${id}`, descrizione: `User ${id}` });
  showCalendar('ute', { idrecord: '5', descrizione: 'New name' });
  expect(recentCalendars('ute').value.map(({ idrecord }) => idrecord)).toEqual(['5', '11', '10', '9', '8', '7', '6', '4', '3', '2']);
  expect(shownCalendar.value).toMatchObject({ kind: 'ute', descrizione: 'New name' });
  showCalendar('ute', { idrecord: '99', descrizione: 'Gone' });
  void open('PlanningFiltro', { kinds: [['ute', 'User']], groupings: [] });
  await button(text('mob.Doc_Recenti')).click();
  await button('Gone').click();
  await expect.element(page.getByText(text('mob.Plan_anagNonEsistNonVisib'))).toBeVisible();
});
