// Creates, changes and deletes events.
import { signal } from '@preact/signals-core';
import { longMoment } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { asCode, asText, listOf, recordOf, type Read } from '#base/reading.ts';
import { countChange } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { createOnce } from '#core/server/create-once.ts';
import { refusalOf } from '#core/server/refusal.ts';
import type { Sql } from '#database/database.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { leavable } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { idPla_caricaDettaglioPlanning, idPla_caricaPlanning } from './events.ts';
import { planningConfig, type PlanningConfig, type PlanningEventDetail, type PlanningEventItem } from './records.ts';
import { isSameSubject, sentSubject, toEdit, type EditedEvent } from './rules/edit.ts';
import { participantsOf, withParticipant } from './rules/participants.ts';
import { changesOfEvent, sentEvent, timesOf } from './rules/save.ts';
import { askPlanning, companyOf, eventsOnServer } from './server.ts';
import { shownCalendar } from './shown-calendar.ts';

/** Loads what an event can be. It depends on the event, and its places on the customer or prospect. */
async function idPla_getCfgPlanning(db: Sql, about: object): Promise<PlanningConfig> {
  const { risultato = {} } = await askPlanning(db, 'getCfgPlanning', { idEvento: null, ...about }, recordOf({ risultato: planningConfig }));
  return risultato;
}

/** Adds the places where the customer or prospect of an event can be visited. */
export async function withPlaces(db: Sql, event: EditedEvent): Promise<EditedEvent> {
  const { ditta, cod_tipo } = event;
  const about = { aziende: companyOf(ditta), ...sentSubject(event), tipologia: cod_tipo };
  return { ...event, config: await leavable(() => idPla_getCfgPlanning(db, about)) };
}

/** Opens the form for an event. Whatever shows events is updated afterwards: even a save that failed may have reached the server. */
const openForm = (event: EditedEvent): Promise<'deleted' | undefined> => open('PlanningEditEvento', signal(event)).finally(() => countChange(eventsOnServer));

/** Opens the form for a new event of the shown calendar. */
export async function idPla_creaEvento(db: Sql, start: number): Promise<void> {
  const config = await leavable(() => idPla_getCfgPlanning(db, {}));
  const event: EditedEvent = { attempts: {}, config, orario: 'D', cod_pianif: 'C', cod_tipo: 'L', dtIni: start };
  const calendar = shownCalendar.value;
  if (!calendar) await openForm({ ...event, utenti: config.utente ? [config.utente] : [] });
  else await openForm(withParticipant(event, calendar.kind === 'ute' || calendar.kind === 'grp' ? calendar.kind : 'ris', calendar));
}

/** Lets the user change an event as it is now. The answer tells whether it is deleted. */
export async function idPla_editEvento(db: Sql, event: PlanningEventDetail): Promise<'deleted' | undefined> {
  const about = { aziende: companyOf(event.ditta), idEvento: event.id_eve };
  const [now, config] = await leavable(() => Promise.all([reloadEvent(db, event), idPla_getCfgPlanning(db, about)]));
  if (!now) return 'deleted';
  const edited = toEdit(now, config);
  return openForm({ ...edited, changes: changesOfEvent(edited) });
}

/** Loads an event again. If it is gone, the user is told so, and the result is undefined: then the server refuses its details, and no longer lists it either. */
export async function reloadEvent(db: Sql, event: PlanningEventDetail): Promise<PlanningEventDetail | undefined> {
  try {
    return await idPla_caricaDettaglioPlanning(db, { idEve: event.id_eve!, visual: event.visual, ditta: event.ditta });
  } catch (error) {
    if (refusalOf(error) === undefined || (await eventsBeside(db, event)).some(({ idEve }) => idEve === event.id_eve)) throw error;
    countChange(eventsOnServer);
    await idS_mostraMessaggio(((error as Error).cause as Error | undefined ?? error as Error).message); // the server's own words
    return undefined;
  }
}

/** Another event at the same time. */
const overlap = recordOf({ titSov: asText, sogSov: asText, datiSov: asText, dataSov: asText, oraLav: asText });
export type Overlap = Read<typeof overlap>;

const saveReply = recordOf({ risultato: recordOf({ status: asCode, msg: asText, cod: asCode, sovr: listOf(overlap, 'titSov', 'sogSov', 'dataSov') }) });

/** Saves the event of a form. If others are at the same time, the user decides. The result is false if he wants to change it first. */
export const idPla_salvaEvento = (db: Sql, event: EditedEvent): Promise<boolean> => createOnce(event, {
  present: async () => (await eventsBeside(db, event)).flatMap(({ idEve }) => idEve ?? []),
  find: (sent, isNew) => findStored(db, sent, isNew),
  send: (id_eve = event.id_eve) => send(db, { ...event, id_eve }),
});

/** The events of the same days in the calendar of somebody who takes part. If it isn't known who does, it is the calendar that shows the event. */
async function eventsBeside(db: Sql, event: PlanningEventDetail): Promise<readonly PlanningEventItem[]> {
  const { dtIni: first, dtFin: last = first } = timesOf(event);
  const [calendar = shownCalendar.value] = (['ute', 'grp', 'ris'] as const).flatMap((kind) => participantsOf(event, kind).map(({ id: idrecord }) => ({ kind, idrecord })));
  return (await idPla_caricaPlanning(db, { calendar, first, last })).events;
}

/** Looks among new events for one that was sent. Its details say whom it is for. */
async function findStored(db: Sql, sent: EditedEvent, isNew: (id: number) => boolean): Promise<number | undefined> {
  const minutes = ({ dtIni, dtFin }: Pick<PlanningEventItem, 'dtIni' | 'dtFin'>): string => [dtIni, dtFin ?? dtIni].map(longMoment).join(); // servers may keep no seconds
  const alike = (await eventsBeside(db, sent)).filter((event) =>
    event.idEve && isNew(event.idEve) && (event.titolo ?? '') === (sent.titolo ?? '') && minutes(event) === minutes(timesOf(sent)));
  for (const event of alike) {
    const stored = await idPla_caricaDettaglioPlanning(db, event);
    if (isSameSubject(stored, sent) && stored.id_caus === sent.id_caus) return stored.id_eve;
  }
  return undefined;
}

/** Sends an event. One that exists is changed from what it is now: others may have changed it while the form was open, or the question about events at the same time. */
async function send(db: Sql, event: EditedEvent, anyway = false): Promise<boolean> {
  const { id_eve: idEve, ditta, config, changes } = event;
  const now = changes && toEdit(await idPla_caricaDettaglioPlanning(db, { idEve, ditta }), config);
  const { risultato } = await askPlanning(db, 'setEvento', { aziende: companyOf(event.ditta), ...sentEvent(event, anyway, now) }, saveReply);
  if (risultato?.cod === 'sovrapposti' && !anyway) return await open('PlanningSovrapposizioni', risultato.sovr ?? []) === true && send(db, event, true);
  if (risultato?.status !== 'OK') throw new Failure(risultato?.msg || text('mob.G_SalvataggioFallito'));
  return true;
}

/** Deletes an event. It may be gone already, because the answer to the first attempt was lost or somebody else has deleted it. */
export async function idPla_cancellaEvento(db: Sql, event: EditedEvent): Promise<void> {
  const { risultato } = await askPlanning(db, 'cancellaEvento', { aziende: companyOf(event.ditta), id_eve: event.id_eve }, saveReply);
  if (risultato?.status === 'ERROR' && await reloadEvent(db, event)) throw new Failure(risultato.msg || text('mob.G_SalvataggioFallito'));
}
