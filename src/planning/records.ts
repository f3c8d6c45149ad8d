// The records of the calendar, as the server sends them. Events are only on the server.
import { among, asCode, asDay, asFlag, asId, asNumber, asSent, asText, asTruth, asValue, listOf, mapOf, needed, recordOf, unlessZero, type Read } from '#base/reading.ts';
import { activityEvent } from '#activities/records.ts';
import { tableValues } from '#core/attributes/attribute.ts';

/** Whether an event has times (D), lasts all day (I), or is on a day without times (N). */
const asTimeKind = among('D', 'I', 'N');

/** An event in a list. */
const planningEventItem = recordOf({
  /** Exceptions may have none. */
  idEve: asNumber,
  dtIni: needed(asNumber),
  dtFin: unlessZero,
  tpOra: asTimeKind,
  /** Is shown instead of the times. */
  desOra: asText,
  descriz: asText,
  stato: asText,
  colore: asCode,
  /** "S" for an exception, such as a holiday. */
  ecc: asFlag,
  /** "S" for an event of another company. */
  altraAz: asFlag,
  /** What the user may do: only with 1 he sees the details, with 2 he can change them. */
  visual: asNumber,
  /** Minutes of travel and of work. */
  viaggio: asNumber,
  durata: asNumber,
  /** Its company. */
  ditta: unlessZero,
  /** The customer or prospect, the cause and the title. */
  sog: asText,
  des_cau: asText,
  titolo: asText,
  /** Whether time has been recorded for it. */
  r_lav: asTruth,
});
export const planningEvents = listOf(planningEventItem, 'idEve', 'dtIni', 'descriz');
export type PlanningEventItem = Read<typeof planningEventItem>;

/** The working hours of a calendar. */
export const workingHours = recordOf({ oraIni: asNumber, minIni: asNumber, oraFi: asNumber, minFi: asNumber });
export type WorkingHours = Read<typeof workingHours>;

/** Somebody or something that takes part in an event. With `what_can_see` 2 the user can remove it. */
const participant = { tp: asCode, what_can_see: asNumber };
const eventUser = recordOf({ ...participant, id_ute_eve: needed(asCode), des: asText });
const eventGroup = recordOf({ ...participant, id_grp: needed(asCode), des: asText });
/** It can be used only from one day until another. */
const eventResource = recordOf({ ...participant, id_ris: needed(asCode), des: asText, dt_ini_val: asDay, dt_fi_val: asDay });
const eventContact = recordOf({ ...participant, id_cont: needed(asCode), nom_con_cont: asText, email: asText });

/** An event with all its details. */
export const planningEventDetail = recordOf({
  ...activityEvent,
  ditta: unlessZero,
  visual: asNumber,
  /** The type: "L" is work, "I" an absence, "P" a reminder. */
  cod_tipo: asCode,
  tipo: asText,
  id_caus: asNumber,
  caus: asText,
  id_scaus: asNumber,
  scaus: asText,
  cod_pianif: asCode,
  descr: asText,
  orario: asTimeKind,
  tp_prome: asCode,
  dt_rema: asNumber,
  sn_remind_cont: asFlag,
  /** "S" if only those who take part see it. */
  riservato: asFlag,
  /** Only sent back. */
  data_edit: asSent,
  n_bolla: asSent,
  esito: asNumber,
  des_esito: asText,
  /** The kind of place. "00" is a free text. */
  tp_luogo: asCode,
  id_luogo: asId,
  luogo: asText,
  anag: asText,
  pra: asText,
  /** "S" if the user may open its case. */
  apri_pra: asFlag,
  bolla: asText,
  utenti: listOf(eventUser, 'id_ute_eve'),
  gruppi: listOf(eventGroup, 'id_grp'),
  risorse: listOf(eventResource, 'id_ris'),
  contatti: listOf(eventContact, 'id_cont'),
  doc: listOf(recordOf({ cod: asCode, nr: asCode, data: asNumber, sog: asText, tot: asValue }), 'cod', 'nr', 'data'),
  mostra_doc: asFlag,
  /** "S" if the event has forms to sign. */
  mostra_moduli: asFlag,
  obj_o_s: listOf(recordOf({ id_ord_serv: needed(asNumber), nr_ord_serv: asText, des_st_ord_serv: asText }), 'id_ord_serv'),
  arr_pra_attr: listOf(recordOf({ titolo: asText, descrizione: asValue }), 'titolo', 'descrizione'),
  mostra_attivita: asFlag,
  /** "S" if activities can be started for jobs. */
  cons_comm: asFlag,
  /** The number of activities that were recorded for it, and of those for jobs. */
  nr_att: asNumber,
  nr_att_comm: asNumber,
  /** The name of its customer in notices. */
  rag_soc_pra: asText,
});

/** A new event has no `id_eve`. */
export interface PlanningEventDetail extends Read<typeof planningEventDetail> {
  /** The milliseconds by which its days begin later on the server, if it lasts whole days. */
  readonly later?: number;
  /** The types of attachments that the user can add. */
  readonly aree_all?: readonly unknown[];
}

const choices = listOf(recordOf({ cod: needed(asCode), val: asText }), 'cod');
export type Choices = Read<typeof choices>;

const eventCause = recordOf({
  id_eve_cau: needed(asNumber),
  eve_des_cau: asText,
  /** "S" for a cause of absence. */
  sn_assenza: asFlag,
  tp_pian_def: asCode,
  /** How long such an event usually lasts, in minutes. */
  dur_med_eve: asNumber,
  /** "S" if the event can be without a customer. */
  sog_vuoto: asFlag,
  tp_luogo: asCode,
  luogo: asText,
  id_ele: asId,
  cod_ele: asCode,
  rag_soc_1: asText,
  rag_soc_2: asText,
  tp_anag: asCode,
});
export type EventCause = Read<typeof eventCause>;

const eventSubcause = recordOf({ id_eve_sottocau: needed(asNumber), eve_des_sottocau: asText, tp_luogo: asCode, luogo: asText });
export type EventSubcause = Read<typeof eventSubcause>;

const place = recordOf({
  /** The kind and the id: "SS-104", or "00" for a free text. */
  luogoTipoEvento: needed(asCode),
  ragsoc: asText,
  indirizzo: asText,
  cap_zipcode: asCode,
  localita: asText,
  prov: asCode,
});

/** What an event can be, and what it requires. */
export const planningConfig = recordOf({
  tipologia: choices,
  eve_causali: listOf(eventCause, 'id_eve_cau'),
  eve_sottocausali: mapOf(listOf(eventSubcause, 'id_eve_sottocau')),
  orari: choices,
  pianifica: choices,
  luoghi: listOf(place, 'luogoTipoEvento'),
  promemoria: choices,
  /** Present if there are reminders, also when it is 0. */
  TMPPM: asCode,
  /** Whether contact persons can be reminded, too. */
  prome_cont: asTruth,
  /** The letters of what is required: T title, D description, L place. */
  EVCOB: asCode,
  esiti: tableValues,
  /** The user himself. */
  utente: eventUser,
});
export type PlanningConfig = Read<typeof planningConfig>;

/** A user, group or resource that has a calendar. */
const planFilterEntry = recordOf({
  idrecord: needed(asCode),
  tp: asCode,
  descrizione: asText,
  /** What the user may do in it: with 2 he can create events. Without it the calendar is his own. */
  what_can_see: asNumber,
  dt_ini_val: asDay,
  dt_fi_val: asDay,
});
export const planFilterEntries = listOf(planFilterEntry, 'idrecord');
export type PlanFilterEntry = Read<typeof planFilterEntry>;
