// Who takes part in the event that is edited: users, groups, resources and contact persons.
import { text, type TextKey } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';
import { idPla_caricaTipiRisorse } from './calendars.ts';
import { idPla_eventoInEdit } from './edit.ts';
import { participantsOf, withoutParticipant, withParticipant, type Found, type Participant, type ParticipantKind } from './rules/participants.ts';
import { askPlanning } from './server.ts';

export const titles = {
  ute: 'mob.Plan_Utenti', grp: 'mob.Plan_Gruppi', ris: 'mob.Plan_Risorse', cont: 'mob.Plan_Contatti',
} as const satisfies Record<ParticipantKind, TextKey>;

/** Who takes part in the event that is edited. */
export const participants = (kind: ParticipantKind): Participant[] => participantsOf(idPla_eventoInEdit.value!, kind);

export function addParticipant(kind: ParticipantKind, found: Found): void {
  idPla_eventoInEdit.value = withParticipant(idPla_eventoInEdit.value!, kind, found);
}

/** Removes somebody, if the user may do this. A user who leaves a reserved event is asked, because then it is no longer reserved. */
export async function removeParticipant(kind: ParticipantKind, participant: Participant): Promise<void> {
  if (!participant.canRemove) return;
  const leavesReserved = kind === 'ute' && participant.id === setting('id_utente') && idPla_eventoInEdit.value!.riservato === 'S';
  if (leavesReserved && !await idOrd_openConfirm('', text('mob.Plan_RimFlagRiservato'))) return;
  idPla_eventoInEdit.value = { ...withoutParticipant(idPla_eventoInEdit.value!, kind, participant), ...(leavesReserved && { riservato: 'N' }) };
}

/** Whether the user himself takes part. Only then can he reserve the event. */
export const takesPart = (): boolean => participants('ute').some(({ id }) => id === setting('id_utente'));

/** Opens the search for more people or resources. */
export async function openParticipantSearch(db: Sql, kind: ParticipantKind): Promise<void> {
  await open('PlanningRicercaUtentiRisorse', { kind, ...(kind === 'ris' ? await idPla_caricaTipiRisorse(db, idPla_eventoInEdit.value!.ditta) : { kinds: [], groupings: [] }) });
}

interface ContactRecord {
  readonly id_contatto: string | number;
  readonly cognome?: string | null;
  readonly nome?: string | null;
  readonly email_cont?: string | null;
  readonly ditta_des?: string | null;
}

/** Finds contact persons by name: all, or only those of the event's customer or prospect. */
export async function idPla_cercaContatti(db: Sql, typed: string, ofSubject: boolean): Promise<Found[]> {
  const { id_anag, tp_anag, ditta } = idPla_eventoInEdit.value!;
  const subject = ofSubject && id_anag ? (tp_anag === 'P' ? { id_prosp: Number(id_anag) } : { id_sogg: String(id_anag) }) : {};
  const payload = { id_ute: Number(setting('id_utente')), ricerca: typed, pagina: 0, dim_pag: 50, ...subject };
  const { risultato = [] } = await askPlanning<{ risultato: ContactRecord[] }>(db, 'getContatti', payload, ditta);
  return risultato
    .map(({ id_contatto, cognome, nome, email_cont = null, ditta_des }) => ({
      idrecord: id_contatto, descrizione: [cognome, nome].filter(Boolean).join(' '), what_can_see: 2, email: email_cont, company: ditta_des ?? null,
    }))
    .toSorted((a, b) => a.descrizione.toUpperCase().localeCompare(b.descrizione.toUpperCase()));
}
