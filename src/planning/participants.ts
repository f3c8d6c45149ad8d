// Who takes part in the event that is edited: users, groups, resources and contact persons.
import { text, type TextKey } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';
import { idPla_caricaTipiRisorse } from './calendars.ts';
import { idPla_eventoInEdit } from './edit.ts';
import type { PlanFilterEntry } from './records.ts';
import { askPlanning } from './server.ts';

export type ParticipantKind = 'ute' | 'grp' | 'ris' | 'cont';

export const titles = {
  ute: 'mob.Plan_Utenti', grp: 'mob.Plan_Gruppi', ris: 'mob.Plan_Risorse', cont: 'mob.Plan_Contatti',
} as const satisfies Record<ParticipantKind, TextKey>;

/** For each kind its list in the event, the id in it, and the name that is shown. */
const lists = {
  ute: ['utenti', 'id_ute_eve', 'des'],
  grp: ['gruppi', 'id_grp', 'des'],
  ris: ['risorse', 'id_ris', 'des'],
  cont: ['contatti', 'id_cont', 'nom_con_cont'],
} as const;

export interface Shown { readonly id: string; readonly name: string; readonly canRemove: boolean }

/** Who takes part now. Only some can be removed by this user. */
export function participants(kind: ParticipantKind): Shown[] {
  const [list, id, name] = lists[kind];
  const all = (idPla_eventoInEdit.value?.[list] ?? []).map((each): Record<string, unknown> => ({ ...each }));
  return all.map((each) => ({ id: String(each[id]), name: String(each[name]), canRemove: Number(each.what_can_see) === 2 }));
}

/** Somebody or something that was found. Contact persons have a mail address and a company. */
export interface Found extends PlanFilterEntry { readonly email?: string | null; readonly company?: string | null }

/** Adds somebody who was found. */
export function addParticipant(kind: ParticipantKind, found: Found): void {
  const [list, id, name] = lists[kind];
  const { idrecord, descrizione, tp, what_can_see, dt_ini_val, dt_fi_val, email } = found;
  const more = { ute: { tp: 'U' }, grp: { tp: 'G' }, ris: { tp, dt_ini_val, dt_fi_val }, cont: { tp: 'cont', email: email ?? null } }[kind];
  const event = idPla_eventoInEdit.value!;
  idPla_eventoInEdit.value = { ...event, [list]: [...event[list] ?? [], { [id]: idrecord, [name]: descrizione, what_can_see, ...more }] };
}

/** Removes somebody, if the user may do this. A user who leaves a reserved event is asked, because then it is no longer reserved. */
export async function removeParticipant(kind: ParticipantKind, { id, canRemove }: Shown): Promise<void> {
  if (!canRemove) return;
  const leavesReserved = kind === 'ute' && id === setting('id_utente') && idPla_eventoInEdit.value!.riservato === 'S';
  if (leavesReserved && !await idOrd_openConfirm('', text('mob.Plan_RimFlagRiservato'))) return;
  const [list] = lists[kind];
  const index = participants(kind).findIndex((other) => other.id === id);
  const event = idPla_eventoInEdit.value!;
  idPla_eventoInEdit.value = { ...event, [list]: event[list]!.toSpliced(index, 1), ...(leavesReserved && { riservato: 'N' }) };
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
