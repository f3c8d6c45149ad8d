// Creates, changes and deletes events.
import { signal, type Signal } from '@preact/signals-core';
import { Failure } from '#base/failure.ts';
import { asCode, asText, listOf, recordOf, type Read } from '#base/reading.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { open } from '#ui/stack.ts';
import { idPla_caricaPlanning } from './events.ts';
import { planningConfig, type PlanningConfig, type PlanningEventDetail } from './records.ts';
import { lastDayOf } from './rules/days.ts';
import { sentSubject, withUsualPlace, type EditedEvent } from './rules/edit.ts';
import { withParticipant } from './rules/participants.ts';
import { sentEvent, timesOf } from './rules/save.ts';
import { askPlanning, companyOf } from './server.ts';
import { shownCalendar } from './shown-calendar.ts';

/** Grows whenever the form is closed, so that the calendar loads its events again. Even a save that failed may have reached the server. */
export const eventChanges = shared(0);

/** Loads what an event can be. It depends on the event, and its places on the customer or prospect. */
async function idPla_getCfgPlanning(db: Sql, about: object): Promise<PlanningConfig> {
  const { risultato = {} } = await askPlanning(db, 'getCfgPlanning', { idEvento: null, ...about }, recordOf({ risultato: planningConfig }));
  return risultato;
}

/** Adds the places where the customer or prospect of an event can be visited. */
export async function withPlaces(db: Sql, event: EditedEvent): Promise<EditedEvent> {
  const { ditta, cod_tipo, tp_luogo } = event;
  const about = { aziende: companyOf(ditta), ...sentSubject(event), tipologia: cod_tipo };
  const next = { ...event, config: await idPla_getCfgPlanning(db, about) };
  return tp_luogo?.startsWith('S') ? withUsualPlace(next) : next;
}

/** Opens the form for an event. The answer tells whether the event was deleted there. */
async function openForm(event: EditedEvent): Promise<boolean> {
  const outcome = await open('PlanningEditEvento', signal(event));
  eventChanges.value += 1;
  return outcome === 'deleted';
}

/** Opens the form for a new event of the shown calendar. */
export async function idPla_creaEvento(db: Sql, start: number): Promise<void> {
  const config = await idPla_getCfgPlanning(db, {});
  const event: EditedEvent = { config, orario: 'D', cod_pianif: 'C', cod_tipo: 'L', dtIni: start };
  const calendar = shownCalendar.value;
  if (!calendar) await openForm({ ...event, utenti: config.utente ? [config.utente] : [] });
  else await openForm(withParticipant(event, calendar.kind === 'ute' || calendar.kind === 'grp' ? calendar.kind : 'ris', calendar));
}

/** Lets the user change an event. The answer tells whether he has deleted it. */
export async function idPla_editEvento(db: Sql, event: PlanningEventDetail): Promise<boolean> {
  const config = await idPla_getCfgPlanning(db, { aziende: companyOf(event.ditta), idEvento: event.id_eve });
  return openForm({ ...event, config, ...(event.orario === 'I' && event.dtFin && { lastDay: lastDayOf(event) }) });
}

/** Another event at the same time. */
const overlap = recordOf({ titSov: asText, sogSov: asText, datiSov: asText, dataSov: asText, oraLav: asText });
export type Overlap = Read<typeof overlap>;

const saveReply = recordOf({ risultato: recordOf({ status: asCode, msg: asText, cod: asCode, sovr: listOf(overlap, 'titSov', 'sogSov', 'dataSov') }) });

/** Adds the id to a new event that the server has stored already. Then it is changed, and not created a second time. */
async function withStoredId(db: Sql, event: EditedEvent): Promise<EditedEvent> {
  if (event.id_eve || !event.unanswered) return event;
  const { titolo, dtIni, dtFin } = event.unanswered;
  const { events } = await idPla_caricaPlanning(db, { calendar: shownCalendar.value, first: dtIni });
  const stored = events.findLast((other) => (other.titolo ?? '') === titolo && other.dtIni === dtIni && other.dtFin === dtFin);
  return stored ? { ...event, id_eve: stored.idEve } : event;
}

/** Saves the event of a form. If others are at the same time, the user decides. The result is false if he wants to change it first. */
export async function idPla_salvaEvento(db: Sql, edited: Signal<EditedEvent>, anyway = false): Promise<boolean> {
  const event = await withStoredId(db, edited.value);
  const payload = { aziende: companyOf(event.ditta), ...sentEvent(event, anyway) };
  const { risultato } = await askPlanning(db, 'setEvento', payload, saveReply).catch((error: Failure) => {
    const { status, refused } = error.cause as ServerError;
    if (!event.id_eve && status === 0 && !refused) edited.value = { ...edited.value, unanswered: { titolo: event.titolo ?? '', ...timesOf(event) } };
    throw error;
  });
  if (risultato?.cod === 'sovrapposti' && !anyway) {
    return await open('PlanningSovrapposizioni', risultato.sovr ?? []) === true && idPla_salvaEvento(db, edited, true);
  }
  if (risultato?.status !== 'OK') throw new Failure(risultato?.msg || text('mob.G_SalvataggioFallito'));
  return true;
}

/** Deletes an event. */
export async function idPla_cancellaEvento(db: Sql, { id_eve, ditta }: EditedEvent): Promise<void> {
  const { risultato } = await askPlanning(db, 'cancellaEvento', { aziende: companyOf(ditta), id_eve }, saveReply);
  if (risultato?.status === 'ERROR') throw new Failure(risultato.msg || text('mob.G_SalvataggioFallito'));
}
