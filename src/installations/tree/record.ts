// The installation of a case as the server sends it, and the rows that store it.
import { dayFromServer, noonOf } from '#base/dates.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { among, asAmount, asCode, asFlag, asId, asNumber, asText, asTruth, listOf, needed, onlyFilled, recordOf, type Read, type Reader, type RecordOf } from '#base/reading.ts';
import type { NewRow } from '#database/insert.ts';

const fileColumns = {
  /** T for a type of files, A for a file. A file has the type that stands before it. */
  area: needed(among('T', 'A')),
  tipo_tp: asNumber,
  desc_tp: asText,
  area_tp: asCode,
  id_allegato: asNumber,
  name: asText,
  desc: asText,
  mime_type: asCode,
  dim_kb: asCode,
  ute_ins: asText,
  path: asText,
  dt_ini: asNumber,
};
const files = listOf(recordOf(fileColumns), 'area', 'tipo_tp', 'id_allegato');
type FileRecord = Read<typeof files>[number];

/** A moment on the day of work. A whole hour is a midnight, perhaps in another time zone: then only the day was entered, or the server keeps no more of it. */
const asWorkDay: Reader<number> = (sent, odd) => {
  const time = asNumber(sent, odd);
  return time && time % 3_600_000 === 0 ? noonOf(dayFromServer(time)) : time;
};

const workColumns = {
  id_pratica_art: needed(asNumber),
  id_articolo: needed(asNumber),
  /** The id that its part of the installation has in the case. Work on the case as a whole has none. */
  id_pratica_imp_r: asNumber,
  tipo_rigo: among('F', 'R', 'V'),
  data_operazione: asWorkDay,
  ora_inizio: asNumber,
  ora_fine: asNumber,
  id_utente: asNumber,
  um: asId,
  qta: asNumber,
  importo: asAmount,
  p1: asAmount,
  p2: asAmount,
  p3: asAmount,
  p4: asAmount,
  p5: asAmount,
  p6: asAmount,
  des_sconto: asText,
  imp_netto_rigo: asAmount,
  tot_ricambi: asAmount,
  tot_costo_standard: asAmount,
  costo_unitario: asCode,
  id_iva: asNumber,
  cod_deposito: asId,
  des_deposito: asId,
  des_art_sost: asText,
  note_pub: asText,
  note: asText,
  info_1: asText,
  /** The row of the agreement that it uses. */
  rif_id_doc_r: asNumber,
  whenlog: asNumber,
};

/** A row of work that the server knows. */
const workRecord = recordOf({
  ...workColumns,
  sn_garanzia: asFlag,
  sn_doc_generato: asFlag,
  matricole: listOf(asCode),
  /** The sales documents that were made from it. */
  pratiche_doc: listOf(recordOf({ id_pratica_doc: needed(asNumber), cod_doc: asCode, nr_doc_web: asId }), 'id_pratica_doc'),
});
export type WorkRecord = Read<typeof workRecord>;

const groupColumns = {
  id_imp_rag: asNumber,
  id_pra_imp_r: asNumber,
  id_p_rag: asNumber,
  titolo: asText,
  desc_f: asText,
  descr: asText,
  eti_cod_pian: asText,
  cod_pian: asCode,
  desc_pra_pian: asText,
  cod_doc_erp: asCode,
  num_doc_erp: asNumber,
  dt_scad_con: asText,
};

const componentColumns = {
  id_imp_r: asNumber,
  id_pra_imp_r: asNumber,
  id_p_rag: asNumber,
  id_art: asNumber,
  cod_art: asCode,
  descr: asText,
  matri: asCode,
  qta: asAmount,
  note: asText,
  dt_inizio: asText,
};

/** What only the server knows of a part of an installation. */
const online = {
  /** "S" if it has attributes. */
  attributi: asFlag,
  /** Up to two forms. A form that was filled in has an id. */
  cod_modulo_1: asCode,
  des_modulo_1: asText,
  id_modulo_1: asNumber,
  cod_modulo_2: asCode,
  des_modulo_2: asText,
  id_modulo_2: asNumber,
  /** "N" if it has a history. */
  IMPGE: asFlag,
};
export type OnlineNode = RecordOf<typeof online>;

/** A group has an `id_imp_rag`, a component an `id_imp_r`. */
const nodeRecord = recordOf({
  ...groupColumns, ...componentColumns, ...online,
  livello: asNumber,
  /** Whether the case is about it. */
  sel: asTruth,
  allegati: files,
  comme: listOf(recordOf({ cod_comm: asCode, des_comm: asText }), 'cod_comm'),
  pra_art: listOf(workRecord),
});
type NodeRecord = Read<typeof nodeRecord>;

export const installationRecord = recordOf({
  info: recordOf({ codice: asCode, descrizione: asText, indirizzo: asText, nr_pratiche: asNumber, attributi: asFlag, allegati: files }),
  /** In the order of the tree. */
  risultato: listOf(nodeRecord, 'id_imp_rag', 'id_imp_r'),
  /** The operations of the company. */
  operazioni: listOf(recordOf({ id_cfg_tab: needed(asNumber), codice: asCode, descrizione: asText, id_padre: asNumber, data_fine_v: asNumber }), 'id_cfg_tab'),
});
export type InstallationRecord = Read<typeof installationRecord>;

/** All work on a case. That on the case as a whole may come with several parts, and some servers don't send it at all. */
export const workIn = ({ risultato = [] }: InstallationRecord): WorkRecord[] =>
  lastOfEach(risultato.flatMap(({ pra_art = [] }) => pra_art), ({ id_pratica_art }) => id_pratica_art);

/** Whether some of this work is on the case as a whole. If none is, the server may be one that never sends it, and nobody can tell what has become of it. */
export const includesWholeCase = (work: readonly WorkRecord[]): boolean => work.some(({ id_pratica_imp_r }) => !id_pratica_imp_r);

interface Place { readonly tree: number; readonly position: number }

const placed = ({ livello = 0, sel }: NodeRecord, { tree, position }: Place) => ({ id_pra_imp_t_app: tree, livello, ordinamento: position, sel: sel ? 'S' : 'N' });

export const groupRow = (node: NodeRecord, place: Place): NewRow<'pra_impianti_rag'> => ({ ...onlyFilled(node, groupColumns), ...placed(node, place) });

export const componentRow = (node: NodeRecord, place: Place): NewRow<'pra_impianti_r'> => ({ ...onlyFilled(node, componentColumns), ...placed(node, place) });

export const fileRows = (files: readonly FileRecord[] = [], owner: NewRow<'impianto_allegati'>): NewRow<'impianto_allegati'>[] =>
  files.map((file, ordinamento) => ({ ...onlyFilled(file, fileColumns), ordinamento, ...owner }));

export const workRow = (id_pratica_t: number, record: WorkRecord): NewRow<'pratiche_art'> => ({
  ...onlyFilled(record, workColumns), id_pratica_t, sn_garanzia: record.sn_garanzia ?? 'N', sn_doc_generato: record.sn_doc_generato ?? 'N',
});
