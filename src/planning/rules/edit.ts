// How the fields of an event depend on each other while it is edited.
import type { Changes } from '#base/changes.ts';
import { dayOf, daysAfter, lastDayOf, lastMomentOf, minutesOf, momentAt } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { SubjectMatch } from '#contacts/picker/search.ts';
import type { Attempts } from '#core/server/create-once.ts';
import type { EventCause, EventSubcause, PlanningConfig, PlanningEventDetail } from '../records.ts';
import { daysBetween, isShort } from './days.ts';

export interface EditedEvent extends PlanningEventDetail {
  /** What the event can be. Its places are those of its customer or prospect. */
  readonly config: PlanningConfig;
  /** The days after the first one that an event lasts if it lasts whole days. The form shows only its first day. */
  readonly moreDays?: number;
  /** How long a new event lasts until the user chooses its end. */
  readonly usualMinutes?: number;
  /** How a new event was sent before, if its answer was lost. */
  readonly attempts?: Attempts<EditedEvent>;
  /** What the user has changed of an event that exists. */
  readonly changes?: Changes;
}

/** The days after the first one that an event lasts. A night belongs to the first day. */
const moreDaysOf = (event: PlanningEventDetail): number => (isShort(event) ? 0 : daysBetween(event.dtIni, lastDayOf(event.dtIni, event.dtFin)));

/** An event that exists as its form begins with it. */
export const toEdit = (event: PlanningEventDetail, config: PlanningConfig): EditedEvent => ({ ...event, config, moreDays: moreDaysOf(event) });

/** Changes whether an event has times. One that exists stays on all its days when it lasts whole days from now on. */
export const withTimeKind = (event: EditedEvent, orario: EditedEvent['orario']): EditedEvent =>
  ({ ...event, orario, ...(event.id_eve && event.orario !== 'I' && { moreDays: moreDaysOf(event) }) });

/** The end that the user has chosen, or the one that follows from the start. */
export const endOf = ({ dtIni, dtFin, usualMinutes }: Pick<EditedEvent, 'dtIni' | 'dtFin' | 'usualMinutes'>): number | undefined =>
  dtFin ?? (usualMinutes === undefined ? undefined : dtIni + usualMinutes * 60_000);

/** Moves the start to another day. An event that is shorter than a day moves as a whole; otherwise it would last until its old day. */
export function withFirstDay(event: EditedEvent, day: number): EditedEvent {
  const { dtIni, dtFin } = event;
  const movesEnd = dtFin && (isShort(event) || dayOf(dtFin) === dayOf(dtIni)); // also an end that is still before the start
  const end = movesEnd ? momentAt(daysAfter(dtFin, daysBetween(dtIni, day)), minutesOf(dtFin)) : dtFin;
  return { ...event, dtIni: momentAt(day, minutesOf(dtIni)), dtFin: end };
}

/** Whether an event is an absence. It needs no customer and no place. */
export const isAbsence = ({ cod_tipo }: EditedEvent): boolean => cod_tipo === 'I';

/** The causes that an event of its type can have. Only absences have causes of absence. */
export const causesOf = (event: EditedEvent): readonly EventCause[] =>
  (event.cod_tipo ? (event.config.eve_causali ?? []).filter(({ sn_assenza }) => (sn_assenza === 'S') === isAbsence(event)) : []);

export const causeOf = ({ id_caus, config }: EditedEvent): EventCause | undefined => config.eve_causali?.find(({ id_eve_cau }) => id_eve_cau === id_caus);

export const subcausesOf = ({ id_caus, config }: EditedEvent): readonly EventSubcause[] => config.eve_sottocausali?.[`${id_caus}`] ?? [];

/** Whether an event of this type and cause must be for a customer or prospect. */
export function needsSubject(event: EditedEvent): boolean {
  const cause = causeOf(event);
  return event.cod_tipo !== 'P' && !isAbsence(event) && cause !== undefined && cause.sog_vuoto !== 'S';
}

export function withType(event: EditedEvent, type: string): EditedEvent {
  const changed = { ...event, cod_tipo: type };
  return causesOf(changed).some(({ id_eve_cau }) => id_eve_cau === event.id_caus) ? changed : { ...changed, id_caus: undefined, id_scaus: undefined };
}

type Subject = Pick<PlanningEventDetail, 'id_anag' | 'tp_anag'>;

/** Whether two events are for the same customer or prospect. The kind of a customer has several codes. */
export const isSameSubject = (one: Subject, other: Subject): boolean => one.id_anag === other.id_anag && (one.tp_anag === 'P') === (other.tp_anag === 'P');

/**
 * Sets the customer or prospect. The contact persons of the one before no longer take part, otherwise they would still be reminded of the event. If it is at a place of
 * the one before, it moves at once, because the places of this one may not load.
 */
export function withSubject(event: EditedEvent, { id_ele, cod_ele, rag_soc_1, rag_soc_2, tp_ele }: SubjectMatch): EditedEvent {
  const names = [rag_soc_1, rag_soc_2].map((name) => name?.trim()).filter(Boolean).join(' ') || text('mob.Plan_noRagSoc');
  const next = {
    ...event, id_anag: id_ele, cod_anag: cod_ele, rag_soc_1_anag: rag_soc_1, rag_soc_2_anag: rag_soc_2, tp_anag: tp_ele,
    anag: `${cod_ele?.trim() || text('mob.Plan_noCodice')} - ${names}`,
  };
  if (isSameSubject(next, event)) return next;
  const another = event.id_anag ? { ...next, contatti: [] } : next;
  return event.tp_luogo?.startsWith('S') ? withUsualPlace(another) : another;
}

/** The customer or prospect as the calls of the calendar name him. */
export const sentSubject = ({ id_anag, tp_anag }: Subject) =>
  (tp_anag === 'P' ? { id_prosp: id_anag && Number(id_anag) } : { id_sogg: id_anag });

/** Changes the cause. An event without a customer or prospect takes the usual one, and a new event also all else that is usual. */
export function withCause(event: EditedEvent, id: number): EditedEvent {
  const chosen = { ...event, id_caus: id };
  const cause = causeOf(chosen);
  if (!cause) return chosen;
  const keepsSubcause = subcausesOf(chosen).some(({ id_eve_sottocau }) => id_eve_sottocau === event.id_scaus);
  const changed = keepsSubcause ? chosen : { ...chosen, id_scaus: undefined };
  const { id_ele, tp_anag } = cause;
  const next = id_ele && !event.id_anag ? withSubject(changed, { ...cause, id_ele, tp_ele: tp_anag ?? 'S' }) : changed;
  if (event.id_eve) return next;
  return withUsualPlace({ ...next, cod_pianif: cause.tp_pian_def || event.cod_pianif, usualMinutes: event.usualMinutes ?? cause.dur_med_eve ?? 0 });
}

export function withSubcause(event: EditedEvent, id: number): EditedEvent {
  const changed = { ...event, id_scaus: id };
  return event.id_eve ? changed : withUsualPlace(changed);
}

/** The kind and id of the place, "00" for a free text, or "-" without a place. */
export const placeOf = ({ tp_luogo, id_luogo }: EditedEvent): string => (!tp_luogo ? '-' : id_luogo && tp_luogo !== '00' ? `${tp_luogo}-${id_luogo}` : tp_luogo);

export function withPlace(event: EditedEvent, place: string, free?: string): EditedEvent {
  const [kind, ...id] = place.split('-');
  return { ...event, tp_luogo: kind || undefined, id_luogo: id.join('-') || undefined, luogo: kind === '00' ? free : undefined };
}

/** Sets the place that is usual for the subcause or the cause. It may be the place of the customer. */
function withUsualPlace(event: EditedEvent): EditedEvent {
  const { id_scaus, id_anag, tp_anag, idpra, id_imp_t } = event;
  const source = id_scaus ? subcausesOf(event).find(({ id_eve_sottocau }) => id_eve_sottocau === id_scaus) : causeOf(event);
  const { tp_luogo: kind, luogo } = source ?? {};
  if (!kind) return withPlace(event, idpra && id_imp_t ? 'PI' : '-');
  if (kind === '00') return withPlace(event, kind, luogo);
  if (kind === 'SS' && id_anag) return withPlace(event, `${tp_anag === 'P' ? 'SP' : 'SS'}-${id_anag}`);
  return withPlace(event, luogo ? `${kind}-${luogo}` : kind);
}

/** The resources that take part. An event without times has none. */
export const resourcesOf = ({ orario, risorse }: EditedEvent): NonNullable<EditedEvent['risorse']> => (orario === 'N' ? [] : risorse ?? []);

/** The first and last moment that all resources of an event are available. Each is available on whole days. */
export const limitsOf = (event: EditedEvent): readonly [first: number, last: number] => [
  Math.max(new Date(1900, 0).getTime(), ...resourcesOf(event).map(({ dt_ini_val }) => dayOf(dt_ini_val ?? 0))),
  Math.min(new Date(2099, 11, 31, 23, 59).getTime(), ...resourcesOf(event).map(({ dt_fi_val }) => (dt_fi_val ? lastMomentOf(dt_fi_val) : Infinity))),
];

/** Whether the contact persons of an event can be reminded of it. */
export const canRemindContacts = ({ contatti, config }: EditedEvent): boolean =>
  config.prome_cont === true && hasReminders(config) && (contatti ?? []).some(({ email }) => email);

/** Whether there are reminders. The setting may be 0. */
export const hasReminders = ({ TMPPM }: PlanningConfig): boolean => TMPPM !== undefined;
