// Creates, changes and deletes events.
import { Failure } from '#base/failure.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { SubjectMatch } from '#contacts/picker/search.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { open } from '#ui/stack.ts';
import { idPla_caricaPlanning } from './events.ts';
import type { PlanningConfig, PlanningEventDetail } from './records.ts';
import { lastDayOf } from './rules/days.ts';
import { causeOf, withCause, withUsualPlace, type EditedEvent } from './rules/edit.ts';
import { withParticipant } from './rules/participants.ts';
import { sentEvent, timesOf } from './rules/save.ts';
import { askPlanning } from './server.ts';
import { shownCalendar } from './shown-calendar.ts';

/** The event that is created or edited, and the configuration for it. */
export const idPla_eventoInEdit = shared<EditedEvent | null>(null);
export const idPla_cfgPlanning = shared<PlanningConfig>({});

/** Grows whenever the form is closed, so that the calendar loads its events again. Even a save that failed may have reached the server. */
export const eventChanges = shared(0);

/** Loads what an event can be. It depends on the event, and its places on the customer or prospect. */
async function idPla_getCfgPlanning(db: Sql, company?: string | number | null, about: object = {}): Promise<void> {
  const { risultato } = await askPlanning<{ risultato: PlanningConfig }>(db, 'getCfgPlanning', { idEvento: null, ...about }, company);
  idPla_cfgPlanning.value = risultato ?? {};
}

/** Takes a customer or prospect, and loads the places where it can be visited. */
export async function chooseSubject(db: Sql, { id_ele, cod_ele, rag_soc_1, rag_soc_2, tp_ele }: SubjectMatch): Promise<void> {
  const names = [rag_soc_1, rag_soc_2].map((name) => name?.trim()).filter(Boolean).join(' ') || text('mob.Plan_noRagSoc');
  const subject = { id_anag: id_ele, cod_anag: cod_ele, rag_soc_1_anag: rag_soc_1, rag_soc_2_anag: rag_soc_2, tp_anag: tp_ele };
  idPla_eventoInEdit.value = { ...idPla_eventoInEdit.value!, ...subject, anag: `${cod_ele?.trim() || text('mob.Plan_noCodice')} - ${names}` };
  const event = idPla_eventoInEdit.value;
  await idPla_getCfgPlanning(db, event.ditta, { [tp_ele === 'P' ? 'id_prosp' : 'id_sogg']: id_ele, tipologia: event.cod_tipo ?? undefined });
  if (event.tp_luogo?.startsWith('S')) idPla_eventoInEdit.value = withUsualPlace(idPla_eventoInEdit.value, idPla_cfgPlanning.value);
}

/** Takes a cause, and its usual customer or prospect if the event has none yet. */
export async function chooseCause(db: Sql, id: number): Promise<void> {
  idPla_eventoInEdit.value = withCause(idPla_eventoInEdit.value!, id, idPla_cfgPlanning.value);
  const { id_ele, tp_anag, ...named } = causeOf(idPla_cfgPlanning.value, idPla_eventoInEdit.value) ?? {};
  if (id_ele && !idPla_eventoInEdit.value.id_anag) await chooseSubject(db, { ...named, id_ele, tp_ele: tp_anag ?? 'S' });
}

/** Opens the form for an event. The answer tells whether the event was deleted there. */
async function openForm(event: EditedEvent): Promise<boolean> {
  idPla_eventoInEdit.value = event;
  unanswered = undefined;
  const outcome = await open('PlanningEditEvento');
  eventChanges.value += 1;
  return outcome === 'deleted';
}

/** Opens the form for a new event of the shown calendar. */
export async function idPla_creaEvento(db: Sql, start: number): Promise<void> {
  await idPla_getCfgPlanning(db);
  const { utente } = idPla_cfgPlanning.value;
  const event: EditedEvent = { orario: 'D', cod_pianif: 'C', cod_tipo: 'L', dtIni: start };
  const calendar = shownCalendar.value;
  if (!calendar) await openForm({ ...event, utenti: utente ? [utente] : [] });
  else await openForm(withParticipant(event, calendar.kind === 'ute' || calendar.kind === 'grp' ? calendar.kind : 'ris', calendar));
}

/** Lets the user change an event. The answer tells whether he has deleted it. */
export async function idPla_editEvento(db: Sql, event: PlanningEventDetail): Promise<boolean> {
  await idPla_getCfgPlanning(db, event.ditta, { idEvento: event.id_eve });
  return openForm({ ...event, ...(event.orario === 'I' && event.dtFin && { lastDay: lastDayOf(event) }) });
}

/** Another event at the same time. */
export interface Overlap { readonly titSov?: string; readonly sogSov?: string; readonly datiSov?: string; readonly dataSov?: string; readonly oraLav?: string }

interface SaveReply { readonly status: string; readonly msg?: string; readonly cod?: string; readonly sovr?: readonly Overlap[] | null }

/** A new event whose save got no answer. The server may have stored it. */
let unanswered: EditedEvent | undefined;

/** Adds the id to a new event that the server has stored already. Then it is changed, and not created a second time. */
async function withStoredId(db: Sql, event: EditedEvent): Promise<EditedEvent> {
  if (event.id_eve || !unanswered) return event;
  const [{ titolo }, { dtIni, dtFin }] = [unanswered, timesOf(unanswered)];
  const { events } = await idPla_caricaPlanning(db, shownCalendar.value, dtIni);
  const stored = events.findLast((other) => other.titolo === titolo && other.dtIni === dtIni && other.dtFin === dtFin);
  return stored ? { ...event, id_eve: stored.idEve } : event;
}

/** Saves an event. If others are at the same time, the user decides. The result is false if he wants to change it first. */
export async function idPla_salvaEvento(db: Sql, edited: EditedEvent, anyway = false): Promise<boolean> {
  const event = await withStoredId(db, edited);
  const { risultato } = await askPlanning<{ risultato: SaveReply }>(db, 'setEvento', sentEvent(event, idPla_cfgPlanning.value, anyway), event.ditta).catch((error: Failure) => {
    const { status, refused } = error.cause as ServerError;
    if (!event.id_eve && status === 0 && !refused) unanswered = event;
    throw error;
  });
  if (risultato?.cod === 'sovrapposti' && !anyway) {
    return await open('PlanningSovrapposizioni', risultato.sovr ?? []) === true && idPla_salvaEvento(db, event, true);
  }
  if (risultato?.status !== 'OK') throw new Failure(risultato?.msg || text('mob.G_SalvataggioFallito'));
  return true;
}

/** Deletes an event. */
export async function idPla_cancellaEvento(db: Sql, { id_eve, ditta }: EditedEvent): Promise<void> {
  const { risultato } = await askPlanning<{ risultato: SaveReply }>(db, 'cancellaEvento', { id_eve }, ditta);
  if (risultato?.status === 'ERROR') throw new Failure(risultato.msg || text('mob.G_SalvataggioFallito'));
}
