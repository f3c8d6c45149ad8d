// Cases as the server sends them, and the rows that they become.
import { asCode, asFlag, asId, asNumber, asSent, asText, listOf, needed, recordOf, type Read, type Reader } from '#base/reading.ts';
import type { PersonRecord } from '#contacts/record.ts';
import type { PraticheDocRow, PraticheNoteRow, PraticheRRow, PraticheTRow } from '#database/rows.ts';

const noteRecord = recordOf({
  id_pra_note: needed(asNumber),
  dt_ini: asNumber,
  dt_ins: asNumber,
  note: asText,
  /** "S" for a public note. */
  pub: asFlag,
  id_ute: asNumber,
  cogn_nome: asText,
});

/** A step of a case. The last one is the active one. */
export const stepRecord = recordOf({
  idR: needed(asNumber),
  progres: asNumber,
  dtIncar: asNumber,
  dtScad: asNumber,
  dtChius: asNumber,
  note: asText,
  pubb: asFlag,
  statoR: asCode,
  idUteInc: asNumber,
  descUteInc: asText,
  idGrupLav: asNumber,
  descGrupLav: asText,
  idWkR: asNumber,
  titWf: asText,
  descLinkWf: asText,
  whenlog: asNumber,
  praNote: listOf(noteRecord, 'id_pra_note'),
});
export type StepRecord = Read<typeof stepRecord>;

/** A sales document that is linked to a case. Either of its ids may be missing. */
const documentRecord = recordOf({ id_pra_doc: asNumber, id_doc_mrv: asNumber, id_doc_erp: asId, cod_doc: asCode, num_doc: asCode, rag_soc: asText, data_doc: asNumber });

export const caseRecord = recordOf({
  idPraT: needed(asNumber),
  num: asCode,
  tipo: asCode,
  titolo: asText,
  desc: asText,
  /** "C" for a closed case. */
  stato: asCode,
  esito: asNumber,
  prior: asCode,
  dtApe: asNumber,
  dtChiu: asNumber,
  dtModi: asNumber,
  dtScad: asNumber,
  dtScadPas: asNumber,
  dtSched: asNumber,
  /** When and by whom the case was opened, in words. */
  dtNome: asText,
  cls1: asText,
  cls1Id: asNumber,
  cls1IdPadre: asNumber,
  cls2: asText,
  cls2Id: asNumber,
  cls2IdPadre: asNumber,
  /** The customer or the prospect. */
  idSogg: asId,
  idPro: asNumber,
  tipo_anag: asCode,
  idDest: asId,
  rif: asText,
  ind: asText,
  loc: asText,
  cap: asCode,
  sigProv: asCode,
  idWk: asNumber,
  avaLink: asText,
  msgWf: asText,
  idRiso: asNumber,
  des_risorsa: asText,
  idImp: asNumber,
  info_impianto: asText,
  matri: asCode,
  /** Ids and names, each separated by ";". */
  contatti: asText,
  des_contatti: asText,
  utenti: asText,
  des_utenti: asText,
  gruppi: asText,
  des_gruppi: asText,
  id_divisione: asCode,
  des_divisione: asText,
  /** 0 while the user has not read the case. */
  letta: asNumber,
  /** The number of unread notifications. */
  notifica: asNumber,
  righe: listOf(stepRecord, 'idR'),
  /** The contact persons. */
  contat: listOf(asSent as Reader<PersonRecord>),
  /** The ids of the questionnaires that must be filled in. */
  pratica_qst: listOf(asNumber),
  documenti: listOf(documentRecord, 'id_pra_doc', 'id_doc_mrv', 'id_doc_erp'),
});
export type CaseRecord = Read<typeof caseRecord>;

/** The columns of a table, each with the member that it is read from. */
type Columns<Row, Sent> = { readonly [Column in keyof Row]?: keyof Sent };

/** Missing values are null, and so is 0, which the server sends for an empty id or time. */
const row = <Row, Sent>(record: Sent, columns: Columns<Row, Sent>): Partial<Row> =>
  Object.fromEntries(Object.entries(columns).map(([column, member]) => [column, record[member as keyof Sent] || null])) as Partial<Row>;

const head: Columns<PraticheTRow, CaseRecord> = {
  id_pratica_t: 'idPraT', titolo: 'titolo', descrizione: 'desc', stato: 'stato', esito: 'esito', priorita: 'prior',
  dt_chiusura: 'dtChiu', dt_modifica: 'dtModi', dt_scadenza: 'dtScad', dt_scad_passo: 'dtScadPas', dt_schedula: 'dtSched', dt_nome: 'dtNome',
  cls1: 'cls1', id_cls1: 'cls1Id', id_cls1_padre: 'cls1IdPadre', cls2: 'cls2', id_cls2: 'cls2Id', id_cls2_padre: 'cls2IdPadre',
  id_soggetto: 'idSogg', id_prospect: 'idPro', tipo_anag: 'tipo_anag', id_destinatario: 'idDest',
  riferimento: 'rif', indirizzo: 'ind', localita: 'loc', cap: 'cap', sigla_prov: 'sigProv',
  id_workflow: 'idWk', avanza_link: 'avaLink', msg_workflow: 'msgWf', id_risorsa: 'idRiso', des_risorsa: 'des_risorsa',
  id_impianto_t: 'idImp', info_impianto: 'info_impianto', matricola: 'matri',
  contatti: 'contatti', des_contatti: 'des_contatti', utenti: 'utenti', des_utenti: 'des_utenti', gruppi: 'gruppi', des_gruppi: 'des_gruppi',
  id_divisione: 'id_divisione', des_divisione: 'des_divisione',
};

/** The head of a case. The table refuses rows without type, number and date, so these are empty if the server has left them out. */
export function headRow(record: CaseRecord): Partial<PraticheTRow> {
  const { tipo = '', num = '', dtApe = 0, letta = 0, notifica = 0 } = record;
  return { ...row(record, head), tipo, numero: num, dt_apertura: dtApe, letta, notifica };
}

/** A step has one user: who assigned it is not sent. */
const step: Columns<PraticheRRow, StepRecord> = {
  id_pratiche_r: 'idR', id_utente_incaricante: 'idUteInc', id_utente_incaricato: 'idUteInc', descr_utente_incaricato: 'descUteInc',
  id_gruppo_lavoro: 'idGrupLav', descr_gruppo_lavoro: 'descGrupLav', dt_scadenza: 'dtScad', dt_chiusura: 'dtChius', note: 'note', stato: 'statoR',
  id_workflow_r: 'idWkR', titolo_wf_r: 'titWf', descr_link_workflow: 'descLinkWf', pubblica: 'pubb', whenlog: 'whenlog',
};

/** A step of the case with this id. */
export const stepRow = (id: number, record: StepRecord): Partial<PraticheRRow> =>
  ({ ...row(record, step), id_pratica_t: id, progressivo: record.progres ?? 0, dt_incarico: record.dtIncar ?? 0 });

const note: Columns<PraticheNoteRow, Read<typeof noteRecord>> = {
  id_pratica_note: 'id_pra_note', data_ini: 'dt_ini', note: 'note', pubblica: 'pub', data_insert: 'dt_ins', id_utente: 'id_ute', rag_soc_utente: 'cogn_nome',
};

/** A note of the step with this id. */
export const noteRow = (id: number, record: Read<typeof noteRecord>): Partial<PraticheNoteRow> => ({ ...row(record, note), id_pratica_r: id });

const document: Columns<PraticheDocRow, Read<typeof documentRecord>> = {
  id_pratica_doc: 'id_pra_doc', id_doc_mrv: 'id_doc_mrv', id_doc_erp: 'id_doc_erp', cod_doc: 'cod_doc', nr_doc: 'num_doc', rag_soc_sog: 'rag_soc', data_doc: 'data_doc',
};

/** A sales document that is linked to the case with this id. */
export const documentRow = (id: number, record: Read<typeof documentRecord>): Partial<PraticheDocRow> => ({ ...row(record, document), id_pratica_t: id });
