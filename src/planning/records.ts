// The records of the calendar, as the server sends them. Events are only on the server.
import type { ActivityEvent } from '#activities/records.ts';

type Flag = 'S' | 'N';
type Text = string | null;
type Id = number | string;

/** Whether an event has times (D), lasts all day (I), or is on a day without times (N). */
export type TimeKind = 'D' | 'I' | 'N';

/** An event in a list. */
export interface PlanningEventItem {
  readonly idEve: number;
  readonly dtIni: number;
  readonly dtFin?: number | null;
  readonly tpOra?: TimeKind | null;
  /** Is shown instead of the times. */
  readonly desOra?: Text;
  readonly descriz?: Text;
  readonly stato?: Text;
  readonly colore?: Text;
  /** "S" for an exception, such as a holiday. */
  readonly ecc?: Flag | null;
  /** "S" for an event of another company. */
  readonly altraAz?: Flag | null;
  /** What the user may do: only with 1 he sees the details, with 2 he can change them. */
  readonly visual?: number | null;
  /** Minutes of travel and of work. */
  readonly viaggio?: number | null;
  readonly durata?: number | null;
  /** Its company. */
  readonly ditta?: Id | null;
  /** The customer or prospect, the cause and the title. */
  readonly sog?: Text;
  readonly des_cau?: Text;
  readonly titolo?: Text;
  /** Is set when time has been recorded for it. */
  readonly r_lav?: unknown;
}

/** The working hours of a calendar. */
export interface WorkingHours { readonly oraIni?: number; readonly minIni?: number; readonly oraFi?: number; readonly minFi?: number }

/** Somebody or something that takes part in an event. With `what_can_see` 2 the user can remove it. */
interface Participant { readonly tp?: Text; readonly what_can_see?: number | null }
interface EventUser extends Participant { readonly id_ute_eve: Id; readonly des: string }
interface EventGroup extends Participant { readonly id_grp: Id; readonly des: string }
interface EventResource extends Participant {
  readonly id_ris: Id;
  readonly des: string;
  /** From when until when it can be used. */
  readonly dt_ini_val?: number | null;
  readonly dt_fi_val?: number | null;
}
interface EventContact extends Participant { readonly id_cont: Id; readonly nom_con_cont: string; readonly email?: Text }

/** An event with all its details. A new one has no `id_eve`. */
export interface PlanningEventDetail extends ActivityEvent {
  readonly ditta?: Id | null;
  readonly visual?: number | null;
  readonly cod_tipo?: Text;
  readonly tipo?: Text;
  readonly id_caus?: number | null;
  readonly caus?: Text;
  readonly id_scaus?: number | null;
  readonly scaus?: Text;
  readonly cod_pianif?: Text;
  readonly descr?: Text;
  readonly orario?: TimeKind | null;
  readonly tp_prome?: Text;
  readonly dt_rema?: number | null;
  readonly sn_remind_cont?: Flag | null;
  /** "S" if only those who take part see it. */
  readonly riservato?: Flag | null;
  readonly data_edit?: unknown;
  readonly esito?: Id | null;
  readonly des_esito?: Text;
  /** The kind of place. "00" is a free text. */
  readonly tp_luogo?: Text;
  readonly id_luogo?: Id | null;
  readonly luogo?: Text;
  readonly anag?: Text;
  readonly pra?: Text;
  /** "S" if the user may open its case. */
  readonly apri_pra?: Flag | null;
  readonly bolla?: Text;
  readonly n_bolla?: Text;
  readonly utenti?: readonly EventUser[] | null;
  readonly gruppi?: readonly EventGroup[] | null;
  readonly risorse?: readonly EventResource[] | null;
  readonly contatti?: readonly EventContact[] | null;
  readonly doc?: readonly { readonly cod?: Text; readonly nr?: Id | null; readonly data?: number | null; readonly sog?: Text; readonly tot?: Id | null }[] | null;
  readonly mostra_doc?: Flag | null;
  /** "S" if the event has forms to sign. */
  readonly mostra_moduli?: Flag | null;
  readonly obj_o_s?: readonly { readonly id_ord_serv: Id; readonly nr_ord_serv: string; readonly des_st_ord_serv?: Text }[] | null;
  readonly arr_pra_attr?: readonly { readonly titolo: string; readonly descrizione: string }[] | null;
  readonly mostra_attivita?: Flag | null;
  /** "S" if activities can be started for jobs. */
  readonly cons_comm?: Flag | null;
  /** The number of activities that were recorded for it, and of those for jobs. */
  readonly nr_att?: number | null;
  readonly nr_att_comm?: number | null;
  /** The types of attachments that the user can add. */
  readonly aree_all?: readonly unknown[];
  /** The name of its customer in notices. */
  readonly rag_soc_pra?: Text;
}

interface Choice { readonly cod: string; readonly val: string }

export interface EventCause {
  readonly id_eve_cau: number;
  readonly eve_des_cau: string;
  /** "S" for a cause of absence. */
  readonly sn_assenza?: Flag;
  readonly tp_pian_def?: Text;
  /** How long such an event usually lasts, in minutes. */
  readonly dur_med_eve?: number | null;
  /** "S" if the event can be without a customer. */
  readonly sog_vuoto?: Flag | null;
  readonly tp_luogo?: Text;
  readonly luogo?: Text;
  readonly id_ele?: Id | null;
  readonly cod_ele?: Text;
  readonly rag_soc_1?: Text;
  readonly rag_soc_2?: Text;
  readonly tp_anag?: Text;
}

export interface EventSubcause { readonly id_eve_sottocau: number; readonly eve_des_sottocau: string; readonly tp_luogo?: Text; readonly luogo?: Text }

interface Place {
  /** The kind and the id: "SS-104", or "00" for a free text. */
  readonly luogoTipoEvento: string;
  readonly ragsoc?: Text;
  readonly indirizzo?: Text;
  readonly cap_zipcode?: Text;
  readonly localita?: Text;
  readonly prov?: Text;
}

/** What an event can be, and what it requires. */
export interface PlanningConfig {
  readonly tipologia?: readonly Choice[] | null;
  readonly eve_causali?: readonly EventCause[] | null;
  readonly eve_sottocausali?: Readonly<Record<string, readonly EventSubcause[] | null>> | null;
  readonly orari?: readonly Choice[] | null;
  readonly pianifica?: readonly Choice[] | null;
  readonly luoghi?: readonly Place[] | null;
  readonly promemoria?: readonly Choice[] | null;
  /** Present if there are reminders, also when it is 0. */
  readonly TMPPM?: number | string | null;
  /** Present if contact persons can be reminded, too. */
  readonly prome_cont?: unknown;
  /** The letters of what is required: T title, D description, L place. */
  readonly EVCOB?: Text;
  readonly esiti?: readonly { readonly id_cfg_tab: number; readonly codice: string; readonly descrizione: string }[] | null;
  /** The user himself. */
  readonly utente?: EventUser | null;
}

/** A user, group or resource that has a calendar. */
export interface PlanFilterEntry {
  readonly idrecord: Id;
  readonly tp?: Text;
  readonly descrizione: string;
  /** What the user may do in it: with 2 he can create events. */
  readonly what_can_see?: number | string | null;
  readonly dt_ini_val?: number | null;
  readonly dt_fi_val?: number | null;
}
