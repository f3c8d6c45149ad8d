// The rows that cases become.
import type { PraticheDocRow, PraticheNoteRow, PraticheRRow, PraticheTRow } from '#database/rows.ts';
import type { CaseRecord, DocumentRecord, NoteRecord, StepRecord } from '../record.ts';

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

const note: Columns<PraticheNoteRow, NoteRecord> = {
  id_pratica_note: 'id_pra_note', data_ini: 'dt_ini', note: 'note', pubblica: 'pub', data_insert: 'dt_ins', id_utente: 'id_ute', rag_soc_utente: 'cogn_nome',
};

/** A note of the step with this id. */
export const noteRow = (id: number, record: NoteRecord): Partial<PraticheNoteRow> => ({ ...row(record, note), id_pratica_r: id });

const document: Columns<PraticheDocRow, DocumentRecord> = {
  id_pratica_doc: 'id_pra_doc', id_doc_mrv: 'id_doc_mrv', id_doc_erp: 'id_doc_erp', cod_doc: 'cod_doc', nr_doc: 'num_doc', rag_soc_sog: 'rag_soc', data_doc: 'data_doc',
};

/** A sales document that is linked to the case with this id. */
export const documentRow = (id: number, record: DocumentRecord): Partial<PraticheDocRow> => ({ ...row(record, document), id_pratica_t: id });
