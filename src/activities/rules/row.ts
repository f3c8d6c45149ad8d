// A row while it is edited, and how it is sent.
import { changesSince, type Changes, type Stored } from '#base/changes.ts';
import { dayOf, minutesOf, momentAt, timeText } from '#base/dates.ts';
import type { TextKey } from '#base/texts.ts';
import type { Attempts } from '#core/server/create-once.ts';
import type { ActivityConfig, ActivityRow, RowCause } from '../records.ts';
import { isOnlyFromEvents } from './header.ts';
import { areValid, closingTime, starts, timeOn, withDuration, withEnd, type Times } from './times.ts';

/** Where a row was started and ended. The status is "S" if the position is known. */
export type Places = Pick<ActivityRow, 'gps_ini' | 'gps_fi'> & Readonly<Partial<Record<'lat_ini' | 'lon_ini' | 'lat_fi' | 'lon_fi', number | null>>>;

/** Tags of installations, and of resources. */
export type TagKind = 'I' | 'R';

export interface RowDraft {
  /** Missing in a new row. */
  readonly id?: number;
  /** Whether the row runs, and will be ended. */
  readonly runs?: boolean;
  /** The cause. It is missing if the company no longer has it, but its name is known. */
  readonly cause?: RowCause | undefined;
  readonly causeId: number | undefined;
  readonly name: string | undefined;
  readonly times: Times;
  readonly km: string;
  readonly note: string;
  readonly places: Places;
  /** The place where it ends and the way to there, as the device has found them without the user. */
  readonly arrival?: Pick<RowDraft, 'places' | 'km'>;
  /** The kinds of tags that have been read for this start or end. */
  readonly read?: readonly TagKind[];
  /** Its tags, or the notes that say why they were not read. */
  readonly proof?: Pick<ActivityRow, 'id_tag_imp' | 'id_tag_ris' | 'note_ini' | 'note_fi'>;
  /** How a new row was sent before, if its answer was lost. */
  readonly attempts?: Attempts<RowDraft>;
  /** What the user changes of a row that exists, on top of what is stored now. */
  readonly onto?: (draft: RowDraft, stored: ActivityRow) => Stored;
}

const startingAt = (day: number, start: number): Times => ({ day, start, end: null, duration: null, untimed: false, free: false });

/** A new row, which starts now. */
export const newRow = (cause: RowCause, day: number, now: number): RowDraft =>
  ({ cause, causeId: cause.id_cau_r, name: cause.des_r, times: startingAt(day, minutesOf(now)), km: '', note: '', places: {}, attempts: {} });

/** The times of a row to be edited. One that runs ends now, but if it has run since another day, the user must say when it ended. */
function timesOf(row: ActivityRow, now: number): Times {
  const { dt_ini, sn_lib } = row;
  const [day, duration] = [dayOf(dt_ini), row.tot_minuti ?? null];
  if (sn_lib === 'S') return withDuration({ ...startingAt(day, 0), untimed: true }, duration);
  const start = minutesOf(dt_ini);
  const times = startingAt(day, start);
  const end = endOf(row);
  if (end) return { ...times, end: timeOn(dt_ini, end), duration };
  return day === dayOf(now) ? withEnd(times, closingTime(start, null, minutesOf(now))) : times;
}

/** A row to be edited. */
export function draftOf(row: ActivityRow, { cau_rigo }: ActivityConfig, now: number): RowDraft {
  const { id_att_r: id, id_cau: causeId, des_cau: name, km, note, id_tag_imp, id_tag_ris, note_ini, note_fi } = row;
  const { lat_ini, lon_ini, gps_ini, lat_fi, lon_fi, gps_fi } = row;
  const runs = isRunning(row);
  return {
    id, runs, causeId, name, cause: cau_rigo?.find(({ id_cau_r }) => id_cau_r === causeId), times: timesOf(row, now),
    km: runs && !km ? '' : String(km ?? ''), note: note ?? '', // while a row runs, 0 stands for no kilometres yet
    places: { lat_ini, lon_ini, gps_ini, lat_fi, lon_fi, gps_fi }, proof: { id_tag_imp, id_tag_ris, note_ini, note_fi },
  };
}

/** When a row ended. Some rows only tell when they were stopped. */
export const endOf = ({ dt_fi, dt_stop }: ActivityRow): number | undefined => dt_fi || dt_stop;

/** Whether a row runs. One that has only a duration never does. */
export const isRunning = (row: ActivityRow): boolean => !endOf(row) && row.sn_lib !== 'S';

/** When the row that runs today ends because this one is saved. Without a time it ends now. */
export const nextStart = ({ times }: RowDraft, now: number): number | null => (times.untimed || dayOf(times.day) !== dayOf(now) ? null : times.start);

/** The moment at which a row starts. */
const startOf = ({ times: { day, start } }: RowDraft): number => momentAt(day, start ?? 0);

/** Whether the kilometres of a row can be entered, and whether they must be. */
export function kmOf({ cause }: RowDraft, type?: string): 'required' | 'optional' | undefined {
  if (isOnlyFromEvents(type)) return undefined;
  return cause?.tp_r === 'KM' ? 'required' : cause?.tp_r === 'VI' ? 'optional' : undefined;
}

/** Why a row can't be saved. `running` is the row that runs. */
export function problemOf(draft: RowDraft, { type, running, now }: { type?: string | undefined; running?: ActivityRow | undefined; now: number }): TextKey | undefined {
  const { id, times, km } = draft;
  if (starts(times) && dayOf(times.day) !== dayOf(now)) return id && id === running?.id_att_r ? 'mob.Att_DateInizioFineNonVal' : 'mob.Att_ImpAvviareSuAltraData';
  if (kmOf(draft, type) === 'required' && times.end !== null && (km.trim() === '' || Number.isNaN(Number(km)))) return 'mob.Att_InserireKm';
  if (!areValid(times)) return times.untimed ? 'mob.Att_ValoreTempoNonValido' : 'mob.Att_DateInizioFineNonVal';
  const isBefore = running && running.id_att_r !== id && !times.untimed && startOf(draft) + 60_000 <= running.dt_ini;
  return isBefore ? 'mob.Att_ImpAvviareAttPrecedente' : undefined;
}

/** A row to be edited, which others may change at the same time. Its times make sense only together. If it is ended on another device, the place and the way of that end count. */
export function editedRow(row: ActivityRow, config: ActivityConfig, now: number): RowDraft {
  const draft = draftOf(row, config, now);
  let changes: Changes | undefined;
  return {
    ...draft,
    onto(edited, stored) {
      // The device has found the arrival without the user, so it doesn't count as a change.
      changes ??= changesSince(sentRow({ ...draft, ...edited.arrival }, now), [['ora_ini', 'ora_fi', 'ore', 'minu', 'dt_stop', 'is_avv', 'sn_lib']]);
      const same = { ...stored, dt_ini: stored.dt_ini || row.dt_ini };
      return changes(sentRow(edited, now), sentRow({ ...draftOf(same, config, now), ...isRunning(stored) && edited.arrival }, now));
    },
  };
}

/** The fields of a row as the server stores them. */
export function sentRow({ id, causeId, times, km, note, places, proof }: RowDraft, now: number): Stored {
  const { day, start, end, duration, untimed } = times;
  const kilometres = Number.parseInt(km);
  const given = { ...places, note_ini: proof?.note_ini, note_fi: proof?.note_fi, tag_imp: proof?.id_tag_imp, tag_ris: proof?.id_tag_ris, note };
  return {
    id_att_r: id, id_cfg_cau: causeId, km: Number.isNaN(kilometres) ? null : kilometres,
    ...(start !== null && { ora_ini: timeText(start) }), ...(end !== null && { ora_fi: timeText(end) }),
    ...(duration !== null && { ore: Math.floor(duration / 60), minu: duration % 60 }),
    dt_stop: end === null ? (untimed ? now : undefined) : momentAt(day, end),
    is_avv: starts(times), sn_lib: untimed,
    ...Object.fromEntries(Object.entries(given).filter(([, value]) => (value ?? '') !== '')),
  };
}
