// The records of activities, as the server sends them. Activities are only on the server.

type Flag = 'S' | 'N';
type Text = string | null;
type Id = number | string;

export interface Subtype { readonly id_cfg_tab: number; readonly des_cfg: string; readonly figli?: readonly Subtype[] | null }

/** A cause of rows. It is for the activity types whose codes are in `tp_att`. */
export interface RowCause {
  readonly id_cau_r: number;
  readonly cod_r: string;
  readonly des_r: string;
  /** "LA" for work, "VI" for travel, "KM" for travel whose kilometres are required. */
  readonly tp_r: string;
  readonly tp_att: string;
  /** "S" if the tag of a resource or of an installation is read when such a row starts, and again when it ends. */
  readonly tag_ris_r?: Flag;
  readonly tag_imp_r?: Flag;
}

/** An NFC tag on a resource or an installation. */
export interface TagEntry {
  readonly id_tag: Id;
  /** The tag's own id. */
  readonly udid?: Text;
  readonly des?: Text;
}

/** What activities of the current company can be, and what they require. */
export interface ActivityConfig {
  readonly tipo?: readonly { readonly cod_tp: string; readonly des_tp: string }[];
  /** "ATSTP" and "ATESI" are about subtypes and outcomes, "ATCA" with the code of a type about its causes, "DBPNO" about delivery notes. */
  readonly obb?: Readonly<Record<string, Text>>;
  /** For each type the additional fields: "ATIDN" is the allowance, "ATPAG" the payment. */
  readonly attributi?: Readonly<Record<string, Readonly<Record<string, { readonly sn_obb?: Flag } | undefined>> | undefined>>;
  readonly cau_t?: readonly { readonly id_tab: number; readonly des_t: string; readonly sn_pra_bol?: Flag }[];
  readonly cau_rigo?: readonly RowCause[];
  readonly inde?: readonly { readonly cod_inde: string; readonly des_inde: string }[];
  readonly esiti?: readonly Subtype[];
  /** The company itself as a customer, for activities that are for nobody else. */
  readonly sog_int?: { readonly tipo: 'S' | 'P'; readonly id_sogg: Id; readonly cod_sogg: string; readonly rag_soc_1: string; readonly rag_soc_2: Text } | null;
  /** "S" if new activities are for the company itself. */
  readonly COSOI?: Text;
  /** "N" if activities have no cases. */
  readonly GEATT?: Text;
  /** "N" if the user can't start activities from the list. */
  readonly ATATT?: Text;
  /** The resources with a tag. */
  readonly ris?: readonly TagEntry[] | null;
  /** The code of the work items that are meant when the tag of a resource starts a job activity. */
  readonly FASVI?: Text;
  /** The subtypes of a type are under "ATCL" with its code. */
  readonly [subtypes: `ATCL${string}`]: readonly Subtype[] | null | undefined;
}

/** The job, article, phase and work item that a job activity is for. */
export interface JobItem {
  readonly id_comm?: number | null;
  readonly cod_comm?: Text;
  readonly des_comm?: Text;
  readonly cod_comm_art?: Text;
  readonly des_comm_art?: Text;
  readonly cod_comm_fase?: Text;
  readonly des_comm_fase?: Text;
  readonly id_comm_lav?: number | null;
  readonly cod_comm_lav?: Text;
  readonly des_comm_lav?: Text;
}

export interface ActivityHeader extends JobItem {
  /** Missing while the activity is not saved. */
  readonly id_att_t?: number;
  /** The day of the activity. */
  readonly dt_ini: number;
  /** The first and last day that an activity of an event can have. */
  readonly min_dt_ini?: number;
  readonly max_dt_ini?: number;
  /** The type: "C" for a job activity, "S" internal, "T" a phone call. "D" and "I" come only from events. */
  readonly tp: Text;
  readonly des_tp?: Text;
  /** The subtype, and the one above it if there are two levels. */
  readonly id_st_tp?: number | null;
  readonly st_tp?: Text;
  readonly id_st_tp_padre?: number | null;
  readonly id_cau?: number | null;
  readonly des_cau?: Text;
  readonly id_esito?: number | null;
  readonly des_esito?: Text;
  readonly cod_inde?: Text;
  readonly des_inde?: Text;
  readonly pagam?: Flag | '' | null;
  /** "P" if it is for a prospect. */
  readonly tipo?: Text;
  readonly id_ele?: Id | null;
  readonly cod_ele?: Text;
  readonly rag_soc_1?: Text;
  readonly rag_soc_2?: Text;
  readonly id_eve?: number | null;
  readonly tito_eve?: Text;
  readonly id_pra_t?: number | null;
  readonly num_pra_t?: Text;
  readonly tito_pra_t?: Text;
  readonly id_pra_r?: number | null;
  readonly bolla?: Id | null;
  readonly id_bolla?: Id | null;
  readonly des_bolla?: Text;
  readonly cod_imp?: Text;
  readonly des_imp?: Text;
  /** The tags on the installations of its event. */
  readonly arr_tag?: readonly TagEntry[] | null;
  /** "S" while one of its rows runs. */
  readonly is_sosp?: Flag;
  /** Minutes of travel and of work. */
  readonly viaggio?: number | null;
  readonly durata?: number | null;
  /** Only sent back. */
  readonly id_clas?: number | null;
  readonly des_lav?: Text;
  /** What comes from an event or from the configuration, and can't be changed. */
  readonly bloccaEditSoggetto?: boolean;
  readonly bloccaEditEvento?: boolean;
  readonly bloccaEditPratica?: boolean;
}

/** An activity that is shown or recorded. It knows what activities of its company can be. */
export interface Activity extends ActivityHeader { readonly config: ActivityConfig }

/** A time that is recorded for an activity. */
export interface ActivityRow {
  readonly id_att_r: number;
  readonly id_att_t: number;
  readonly id_cau: number;
  readonly des_cau?: Text;
  readonly dt_ini: number;
  readonly dt_fi?: number | null;
  /** Missing while the row runs. */
  readonly dt_stop?: number | null;
  readonly tot_minuti?: number | null;
  /** "S" if it has only a duration. */
  readonly sn_lib?: Flag;
  readonly km?: Id | null;
  readonly note?: Text;
  readonly note_ini?: Text;
  readonly note_fi?: Text;
  readonly id_tag_imp?: Id | null;
  readonly id_tag_ris?: Id | null;
  readonly lat_ini?: number | null;
  readonly lon_ini?: number | null;
  readonly lat_fi?: number | null;
  readonly lon_fi?: number | null;
  readonly gps_ini?: Text;
  readonly gps_fi?: Text;
}

/** A row that runs, with the names of its customer and tags. */
export interface RunningActivityRow extends ActivityRow {
  readonly rag_soc_pra?: Text;
  readonly des_tag_imp?: Text;
  readonly des_tag_ris?: Text;
}

/** What an activity takes from the event that it is started from. */
export interface ActivityEvent {
  readonly id_eve?: number;
  readonly titolo?: Text;
  readonly dtIni: number;
  readonly dtFin?: number | null;
  /** Is shown instead of the times. */
  readonly desOra?: Text;
  /** The state, and the colour of the event in the calendar. */
  readonly pianif?: Text;
  readonly colore?: Text;
  readonly tp_att_def?: Text;
  readonly sot_att_def?: number | null;
  readonly arr_tag?: readonly TagEntry[] | null;
  readonly idpra?: number | null;
  readonly num_pra?: Text;
  readonly tito_pra?: Text;
  readonly id_imp_t?: number | null;
  readonly id_anag?: Id | null;
  readonly tp_anag?: Text;
  readonly cod_anag?: Text;
  readonly rag_soc_1_anag?: Text;
  readonly rag_soc_2_anag?: Text;
}
