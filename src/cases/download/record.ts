// Cases as the server sends them.
import { asCode, asFlag, asId, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { personRecord } from '#contacts/record.ts';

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
export type NoteRecord = Read<typeof noteRecord>;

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

/** A sales document that is linked to a case. It has an id in the back office, in the ERP or in both. */
const documentRecord = recordOf({ id_pra_doc: asNumber, id_doc_mrv: asNumber, id_doc_erp: asId, cod_doc: asCode, num_doc: asId, rag_soc: asText, data_doc: asNumber });
export type DocumentRecord = Read<typeof documentRecord>;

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
  contat: listOf(personRecord, 'idc'),
  /** The ids of the questionnaires that must be filled in. */
  pratica_qst: listOf(asNumber),
  documenti: listOf(documentRecord, 'id_pra_doc', 'id_doc_mrv', 'id_doc_erp'),
});
export type CaseRecord = Read<typeof caseRecord>;
