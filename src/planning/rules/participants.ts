// Who takes part in an event while it is edited.
import type { PlanFilterEntry, PlanningEventDetail } from '../records.ts';
import type { EditedEvent } from './edit.ts';

/** Users, groups, resources and contact persons. */
export type ParticipantKind = 'ute' | 'grp' | 'ris' | 'cont';

/** For each kind its list in the event, the id in it, and the name that is shown. */
const lists = {
  ute: ['utenti', 'id_ute_eve', 'des'],
  grp: ['gruppi', 'id_grp', 'des'],
  ris: ['risorse', 'id_ris', 'des'],
  cont: ['contatti', 'id_cont', 'nom_con_cont'],
} as const;

export interface Participant { readonly id: string; readonly name: string; readonly canRemove: boolean }

/** Who takes part now. Only some can be removed by this user. */
export function participantsOf(event: PlanningEventDetail, kind: ParticipantKind): Participant[] {
  const [list, id, name] = lists[kind];
  const all = (event[list] ?? []).map((each): Record<string, string | number | undefined> => ({ ...each }));
  return all.map((each) => ({ id: String(each[id]), name: String(each[name] ?? each[id]), canRemove: each.what_can_see === 2 }));
}

/** Somebody or something that was found. Contact persons have a mail address and a company. */
export interface Found extends PlanFilterEntry { readonly email?: string | undefined; readonly company?: string | undefined }

/** Adds somebody who was found. */
export function withParticipant(event: EditedEvent, kind: ParticipantKind, found: Found): EditedEvent {
  const [list, id, name] = lists[kind];
  const { idrecord, descrizione, tp, what_can_see, dt_ini_val, dt_fi_val, email } = found;
  const more = { ute: { tp: 'U' }, grp: { tp: 'G' }, ris: { tp, dt_ini_val, dt_fi_val }, cont: { tp: 'cont', email } }[kind];
  return { ...event, [list]: [...event[list] ?? [], { [id]: idrecord, [name]: descrizione, what_can_see, ...more }] };
}

export function withoutParticipant(event: EditedEvent, kind: ParticipantKind, { id }: Participant): EditedEvent {
  const [list] = lists[kind];
  const index = participantsOf(event, kind).findIndex((other) => other.id === id);
  return { ...event, [list]: event[list]!.toSpliced(index, 1) };
}
