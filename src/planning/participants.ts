// Who takes part in the event that is edited: users, groups, resources and contact persons.
import type { Signal } from '@preact/signals-core';
import { asCode, asText, listOf, needed, recordOf } from '#base/reading.ts';
import { text, type TextKey } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { leavable } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { idPla_caricaTipiRisorse } from './calendars.ts';
import { sentSubject, type EditedEvent } from './rules/edit.ts';
import { participantsOf, withoutParticipant, type Found, type Participant, type ParticipantKind } from './rules/participants.ts';
import { askPlanning, companyOf } from './server.ts';

export const titles = {
  ute: 'mob.Plan_Utenti', grp: 'mob.Plan_Gruppi', ris: 'mob.Plan_Risorse', cont: 'mob.Plan_Contatti',
} as const satisfies Record<ParticipantKind, TextKey>;

/** Removes somebody, if the user may do this. A user who leaves a reserved event is asked, because then it is no longer reserved. */
export async function removeParticipant(event: EditedEvent, kind: ParticipantKind, participant: Participant): Promise<EditedEvent> {
  if (!participant.canRemove) return event;
  const leavesReserved = kind === 'ute' && participant.id === setting('id_utente') && event.riservato === 'S';
  if (leavesReserved && !await idOrd_openConfirm('', text('mob.Plan_RimFlagRiservato'))) return event;
  return { ...withoutParticipant(event, kind, participant), ...(leavesReserved && { riservato: 'N' }) };
}

/** Whether the user himself takes part. Only then can he reserve the event. */
export const takesPart = (event: EditedEvent): boolean => participantsOf(event, 'ute').some(({ id }) => id === setting('id_utente'));

/** Opens the search for more people or resources. */
export async function openParticipantSearch(db: Sql, event: Signal<EditedEvent>, kind: ParticipantKind): Promise<void> {
  await open('PlanningRicercaUtentiRisorse', { event, kind, ...(kind === 'ris' ? await leavable(() => idPla_caricaTipiRisorse(db, event.value.ditta)) : { kinds: [], groupings: [] }) });
}

const contactRecords = listOf(recordOf({ id_contatto: needed(asCode), cognome: asText, nome: asText, email_cont: asText, ditta_des: asText }), 'id_contatto');

/** Finds contact persons by name: those of a customer or prospect, or without one all of the company. */
export async function idPla_cercaContatti(db: Sql, typed: string, event: Partial<EditedEvent>): Promise<Found[]> {
  const payload = { aziende: companyOf(event.ditta), id_ute: Number(setting('id_utente')), ricerca: typed, pagina: 0, dim_pag: 50, ...sentSubject(event) };
  const { risultato = [] } = await askPlanning(db, 'getContatti', payload, recordOf({ risultato: contactRecords }));
  return risultato
    .map(({ id_contatto, cognome, nome, email_cont: email, ditta_des: company }) => ({
      idrecord: id_contatto, descrizione: [cognome, nome].filter(Boolean).join(' '), what_can_see: 2, email, company,
    }))
    .toSorted((a, b) => a.descrizione.toUpperCase().localeCompare(b.descrizione.toUpperCase()));
}
