// How the fields of an event depend on each other while it is edited.
import type { EventCause, EventSubcause, PlanningConfig, PlanningEventDetail } from '../records.ts';

export interface EditedEvent extends PlanningEventDetail {
  /** The last day of an event that was saved as lasting whole days. The form shows only its first day. */
  readonly lastDay?: number;
}

/** The causes for a type of event. Only absences have causes of absence. */
export const causesOf = ({ eve_causali }: PlanningConfig, type?: string | null): readonly EventCause[] =>
  (type ? (eve_causali ?? []).filter(({ sn_assenza }) => (sn_assenza === 'S') === (type === 'I')) : []);

export const causeOf = ({ eve_causali }: PlanningConfig, { id_caus }: EditedEvent): EventCause | undefined =>
  eve_causali?.find(({ id_eve_cau }) => id_eve_cau === id_caus);

export const subcausesOf = ({ eve_sottocausali }: PlanningConfig, { id_caus }: EditedEvent): readonly EventSubcause[] => eve_sottocausali?.[`${id_caus}`] ?? [];

/** Whether an event of this type and cause must be for a customer or prospect. */
export function needsSubject(config: PlanningConfig, event: EditedEvent): boolean {
  const cause = causeOf(config, event);
  return event.cod_tipo !== 'P' && event.cod_tipo !== 'I' && cause !== undefined && cause.sog_vuoto !== 'S';
}

export function withType(event: EditedEvent, type: string, config: PlanningConfig): EditedEvent {
  const keepsCause = causesOf(config, type).some(({ id_eve_cau }) => id_eve_cau === event.id_caus);
  return { ...event, cod_tipo: type, ...(!keepsCause && { id_caus: null, id_scaus: null }) };
}

/** Changes the cause. A new event takes over what is usual for it. */
export function withCause(event: EditedEvent, id: number, config: PlanningConfig): EditedEvent {
  const changed = { ...event, id_caus: id };
  const cause = causeOf(config, changed);
  if (!cause) return changed;
  const keepsSubcause = subcausesOf(config, changed).some(({ id_eve_sottocau }) => id_eve_sottocau === event.id_scaus);
  const next: EditedEvent = keepsSubcause ? changed : { ...changed, id_scaus: null };
  if (event.id_eve) return next;
  const { dtIni, dtFin } = event;
  const usual = { cod_pianif: cause.tp_pian_def || event.cod_pianif, dtFin: dtFin || !dtIni ? dtFin : dtIni + (cause.dur_med_eve ?? 0) * 60_000 };
  return withUsualPlace({ ...next, ...usual }, config);
}

export function withSubcause(event: EditedEvent, id: number | null, config: PlanningConfig): EditedEvent {
  const changed = { ...event, id_scaus: id };
  return event.id_eve ? changed : withUsualPlace(changed, config);
}

/** The kind and id of the place, "00" for a free text, or "-" without a place. */
export const placeOf = ({ tp_luogo, id_luogo }: EditedEvent): string => (!tp_luogo ? '-' : id_luogo && tp_luogo !== '00' ? `${tp_luogo}-${id_luogo}` : tp_luogo);

export function withPlace(event: EditedEvent, place: string, text: string | null = null): EditedEvent {
  const [kind, ...id] = place.split('-');
  return { ...event, tp_luogo: kind || null, id_luogo: id.join('-') || null, luogo: kind === '00' ? text || null : null };
}

/** Sets the place that is usual for the subcause or the cause. It may be the place of the customer. */
export function withUsualPlace(event: EditedEvent, config: PlanningConfig): EditedEvent {
  const { id_scaus, id_anag, tp_anag, idpra, id_imp_t } = event;
  const source = id_scaus ? subcausesOf(config, event).find(({ id_eve_sottocau }) => id_eve_sottocau === id_scaus) : causeOf(config, event);
  const { tp_luogo: kind, luogo } = source ?? {};
  if (!kind) return withPlace(event, idpra && id_imp_t ? 'PI' : '-');
  if (kind === '00') return withPlace(event, kind, luogo ?? null);
  if (kind === 'SS' && id_anag) return withPlace(event, `${tp_anag === 'P' ? 'SP' : 'SS'}-${id_anag}`);
  return withPlace(event, luogo ? `${kind}-${luogo}` : kind);
}

/** The first and last moment that all resources of an event are available. */
export const limitsOf = ({ risorse }: EditedEvent): readonly [first: number, last: number] => [
  Math.max(new Date(1900, 0).getTime(), ...(risorse ?? []).map(({ dt_ini_val }) => dt_ini_val ?? 0)),
  Math.min(new Date(2099, 11, 31, 23, 59).getTime(), ...(risorse ?? []).map(({ dt_fi_val }) => dt_fi_val || Infinity)),
];

/** Whether the contact persons of an event can be reminded of it. */
export const canRemindContacts = ({ prome_cont, TMPPM }: PlanningConfig, { contatti }: EditedEvent): boolean =>
  Boolean(prome_cont) && hasReminders({ TMPPM }) && (contatti ?? []).some(({ email }) => email);

/** Whether there are reminders. The setting may be 0. */
export const hasReminders = ({ TMPPM }: Pick<PlanningConfig, 'TMPPM'>): boolean => TMPPM !== undefined && TMPPM !== null && TMPPM !== '';
