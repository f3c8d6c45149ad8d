// The records of activities, as the server sends them. Activities are only on the server.
import { lastOfEach } from '#base/last-of-each.ts';
import { among, asCode, asDay, asFlag, asId, asNumber, asText, asValue, listOf, mapOf, needed, orElse, recordOf, unlessZero, type Read, type Reader, type RecordOf } from '#base/reading.ts';
import type { Attempts } from '#core/server/create-once.ts';

const option = { id_cfg_tab: needed(asNumber), des_cfg: asText };
const subtypes = listOf(recordOf({ ...option, figli: listOf(recordOf(option), 'id_cfg_tab') }), 'id_cfg_tab');
export type Subtype = Read<typeof subtypes>[number];

/** Codes as a text or as a list. Both have `includes`. */
const asCodes: Reader<string | readonly string[]> = (sent, odd) => (Array.isArray(sent) ? listOf(asCode) : asCode)(sent, odd);

/** A cause of rows. It is for the activity types whose codes are in `tp_att`. */
const rowCause = recordOf({
  id_cau_r: needed(asNumber),
  cod_r: asCode,
  des_r: asText,
  /** "LA" for work, "VI" for travel, "KM" for travel whose kilometres are required. */
  tp_r: asCode,
  tp_att: asCodes,
  /** "S" if the tag of a resource or of an installation is read when such a row starts, and again when it ends. */
  tag_ris_r: asFlag,
  tag_imp_r: asFlag,
});
export type RowCause = Read<typeof rowCause>;

/** An NFC tag on a resource or an installation. */
const tagEntry = recordOf({
  id_tag: needed(asNumber),
  /** The tag's own id. */
  udid: asCode,
  des: asText,
});
const tags = listOf(tagEntry, 'id_tag');
export type TagEntry = Read<typeof tagEntry>;

/** What activities of the current company can be, and what they require. */
const configFields = {
  tipo: listOf(recordOf({ cod_tp: needed(asCode), des_tp: asText }), 'cod_tp'),
  /** "ATSTP" and "ATESI" are about subtypes and outcomes, "ATCA" with the code of a type about its causes, "DBPNO" about delivery notes. */
  obb: mapOf(asCode),
  /** For each type the additional fields: "ATIDN" is the allowance, "ATPAG" the payment. */
  attributi: mapOf(mapOf(recordOf({ sn_obb: asFlag }))),
  cau_t: listOf(recordOf({ id_tab: needed(asNumber), des_t: asText, sn_pra_bol: asFlag }), 'id_tab'),
  cau_rigo: listOf(rowCause, 'id_cau_r'),
  inde: listOf(recordOf({ cod_inde: needed(asCode), des_inde: asText }), 'cod_inde'),
  esiti: subtypes,
  /** The company itself as a customer, for activities that are for nobody else. */
  sog_int: recordOf({ tipo: among('S', 'P'), id_sogg: asId, cod_sogg: asCode, rag_soc_1: asText, rag_soc_2: asText }),
  /** "S" if new activities are for the company itself. */
  COSOI: asFlag,
  /** "N" if activities have no cases. */
  GEATT: asFlag,
  /** "N" if the user can't start activities from the list. */
  ATATT: asFlag,
  /** The resources with a tag. */
  ris: tags,
  /** The code of the work items that are meant when the tag of a resource starts a job activity. */
  FASVI: asCode,
};

/** The subtypes of a type are under "ATCL" with its code. */
type ByType = Readonly<Record<`ATCL${string}`, readonly Subtype[] | undefined>>;
export type ActivityConfig = RecordOf<typeof configFields> & ByType;

export const activityConfig: Reader<ActivityConfig> = (sent, odd) => {
  const config = recordOf(configFields)(sent, odd);
  const lists = Object.entries(sent ?? {}).filter(([member]) => member.startsWith('ATCL'));
  return config && { ...mapOf(subtypes)(Object.fromEntries(lists), odd), ...config };
};

/** The job, article, phase and work item that a job activity is for. */
const jobItem = {
  id_comm: asNumber,
  cod_comm: asCode,
  des_comm: asText,
  cod_comm_art: asCode,
  des_comm_art: asText,
  cod_comm_fase: asCode,
  des_comm_fase: asText,
  id_comm_lav: asNumber,
  cod_comm_lav: asCode,
  des_comm_lav: asText,
};
export type JobItem = RecordOf<typeof jobItem>;

const activityRecord = recordOf({
  ...jobItem,
  id_att_t: needed(asNumber),
  dt_ini: needed(asDay),
  /** The type: "C" for a job activity, "S" internal, "T" a phone call. "D" and "I" come only from events. */
  tp: asCode,
  des_tp: asText,
  /** The subtype, and the one above it if there are two levels. */
  id_st_tp: asNumber,
  st_tp: asText,
  id_st_tp_padre: asNumber,
  id_cau: asNumber,
  des_cau: asText,
  id_esito: asNumber,
  des_esito: asText,
  cod_inde: asCode,
  des_inde: asText,
  pagam: asFlag,
  /** "P" if it is for a prospect. */
  tipo: asCode,
  id_ele: asId,
  cod_ele: asCode,
  rag_soc_1: asText,
  rag_soc_2: asText,
  id_eve: asNumber,
  tito_eve: asText,
  id_pra_t: asNumber,
  num_pra_t: asCode,
  tito_pra_t: asText,
  id_pra_r: asNumber,
  bolla: asCode,
  id_bolla: asCode,
  des_bolla: asText,
  cod_imp: asCode,
  des_imp: asText,
  /** The tags on the installations of its event. */
  arr_tag: tags,
  /** "S" while one of its rows runs. */
  is_sosp: asFlag,
  /** Minutes of travel and of work. */
  viaggio: asNumber,
  durata: asNumber,
  /** Only sent back. */
  id_clas: asNumber,
  des_lav: asText,
});
export const activityRecords = listOf(activityRecord, 'id_att_t');
export type ActivityRecord = Read<typeof activityRecord>;

/** An activity that may be new. Then it has no id. */
export interface ActivityHeader extends Omit<ActivityRecord, 'id_att_t'>, Partial<Pick<ActivityRecord, 'id_att_t'>> {
  /** The first and last day that an activity of an event can have. */
  readonly min_dt_ini?: number;
  readonly max_dt_ini?: number;
  /** What comes from an event or from the configuration, and can't be changed. */
  readonly bloccaEditSoggetto?: boolean;
  readonly bloccaEditEvento?: boolean;
  readonly bloccaEditPratica?: boolean;
  /** How a new one was sent before, if its answer was lost. */
  readonly attempts?: Attempts<ActivityHeader>;
}

/** An activity that is shown or recorded. It knows what activities of its company can be. */
export interface Activity extends ActivityHeader { readonly config: ActivityConfig }

/** A time that is recorded for an activity. */
const activityRow = recordOf({
  id_att_r: needed(asNumber),
  id_att_t: needed(asNumber),
  id_cau: asNumber,
  des_cau: asText,
  /** 0 if it has only a duration, and the server sends no start for it. */
  dt_ini: orElse(asNumber, 0),
  dt_fi: asNumber,
  /** Missing while the row runs. */
  dt_stop: asNumber,
  tot_minuti: asNumber,
  /** "S" if it has only a duration. */
  sn_lib: asFlag,
  km: asNumber,
  note: asText,
  note_ini: asText,
  note_fi: asText,
  id_tag_imp: asNumber,
  id_tag_ris: asNumber,
  lat_ini: asNumber,
  lon_ini: asNumber,
  lat_fi: asNumber,
  lon_fi: asNumber,
  gps_ini: asText,
  gps_fi: asText,
  /** The names of its customer and tags, if it runs. */
  rag_soc_pra: asText,
  des_tag_imp: asText,
  des_tag_ris: asText,
});
export const activityRows = listOf(activityRow, 'id_att_r');
export type ActivityRow = Read<typeof activityRow>;

/** What an activity takes from the event that it is started from. */
export const activityEvent = {
  id_eve: asNumber,
  titolo: asText,
  dtIni: needed(asNumber),
  dtFin: unlessZero,
  /** Is shown instead of the times. */
  desOra: asText,
  /** The state, and the colour of the event in the calendar. */
  pianif: asText,
  colore: asCode,
  tp_att_def: asCode,
  sot_att_def: unlessZero,
  arr_tag: tags,
  idpra: unlessZero,
  num_pra: asCode,
  tito_pra: asText,
  id_imp_t: unlessZero,
  id_anag: asId,
  tp_anag: asCode,
  cod_anag: asCode,
  rag_soc_1_anag: asText,
  rag_soc_2_anag: asText,
};
export type ActivityEvent = RecordOf<typeof activityEvent>;

/** What a level of the tree of jobs shows. */
const shownOfJob = {
  cod: asCode, des: asText, var: asText, col: asText, qta: asValue, qta_eva: asValue, um: asText, des_lav: asText, cons: asValue, cons_da_trasf: asValue,
};
export type ShownOfJob = RecordOf<typeof shownOfJob>;
const workItem = recordOf({ ...shownOfJob, id_comm_lm: needed(asNumber) });

/** A job can have the same article or phase twice, with other work items. Only those that are the same in everything are there once. */
const different = <T>(read: Reader<T>): Reader<readonly T[]> => (sent, odd) => lastOfEach(listOf(read)(sent, odd) ?? [], (one) => JSON.stringify(one));
const phase = recordOf({ ...shownOfJob, tp_mate: different(recordOf({ us_mat: asCode, mate: listOf(workItem, 'id_comm_lm') })) });
const article = recordOf({ ...shownOfJob, id_art: needed(asNumber), fasi: different(phase) });
export const jobRecords = listOf(recordOf({ ...shownOfJob, id_comm: needed(asNumber), articoli: different(article) }), 'id_comm');
export type Job = Read<typeof jobRecords>[number];
