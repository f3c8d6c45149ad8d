// A document as the server sends it, and the rows that store it.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { NewRow } from '#database/insert.ts';
import type { DocumentiRow, DocumentiRRow, DocumentiRTgRow } from '#database/rows.ts';
import type { DocumentType } from '../configuration.ts';
import type { Note } from '../note.ts';

/** What is empty may be missing, null, an empty text or 0. */
type Sent<T> = { readonly [Member in keyof T]?: T[Member] | '' | null };

export interface DocumentRecord extends Sent<Omit<DocumentiRow, 'id_app' | 'note' | 'dt_cons_2'>> {
  readonly dt_cons2?: number | '' | null;
  readonly righe?: readonly RowRecord[] | null;
  readonly righe_note?: readonly Note[] | null;
}

export interface RowRecord extends Sent<Omit<DocumentiRRow, 'id_rigo_app' | 'id_testa_app' | 'id_testa_mrv' | 'qt2'>> {
  readonly qta2?: Amount | '' | null;
  readonly taglie?: readonly Sent<Omit<DocumentiRTgRow, 'id_r_tg_app' | 'id_rigo_app'>>[] | null;
}

const headerColumns = [
  'id_sogg', 'id_prosp', 'id_ditta', 'cod_doc', 'nr_doc_web', 'nr_doc_erp', 'suff', 'dt_ord', 'dt_cons', 'id_ese_stag', 'ese_doc_erp', 'cod_pag', 'des_pag', 'id_iva',
  'p_sco1', 'p_sco2', 'p_sco3', 'id_dest', 'dest_rs1', 'dest_rs2', 'dest_ind', 'dest_loc', 'rif_sogg', 'id_rif_sogg', 'email_sogg', 'spe_tra', 'spe_inc', 'tot_spe',
  'id_mob_crea', 'whenlog', 'st_eva', 'cod_dep', 'cod_stato',
] as const satisfies readonly (keyof DocumentRecord)[];

const rowColumns = [
  'id_rigo_mrv', 'id_rigo_erp', 'id_articolo', 'cod_art', 'id_colore', 'cod_um', 'qta', 'cod_um2', 'p1', 'p2', 'p3', 'p4', 'p5', 'p6', 'note', 'des_artsos', 'id_iva',
  'dt_consegna', 'cod_conf', 'qta_base', 'id_dep', 'cod_dep', 'id_dep_coll', 'cod_dep_coll', 'st_eva', 'tp_movimento', 'tp_prezzo',
] as const satisfies readonly (keyof RowRecord)[];

const zero = rounded(big(0));

const picked = <T extends object, Column extends keyof T>(record: T, columns: readonly Column[]): { [name in Column]: Exclude<T[name], '' | undefined> | null } =>
  Object.fromEntries(columns.map((column) => [column, record[column] || null])) as never;

/** The row of a document. The ids are given apart, because the server may leave them out. */
export const headerOf = (record: DocumentRecord, type: DocumentType | undefined): NewRow<'documenti'> => ({
  ...picked(record, headerColumns),
  dt_cons_2: record.dt_cons2 || null,
  stato: type?.prv === 'N' ? 'C' : record.stato || null,
  cod_div: record.cod_div || 'EU',
  tot_imp: record.tot_imp || zero,
  tot_iva: record.tot_iva || zero,
  note: record.righe_note?.length ? 'S' : 'N',
  tp_firma: type?.tpfir || 'L',
  modificato_sn: 'N',
  tentato_invio: 'N',
});

export const rowOf = (record: RowRecord, document: number, id_testa_mrv: number | null): NewRow<'documenti_r'> => ({
  ...picked(record, rowColumns), id_testa_app: document, id_testa_mrv, qt2: record.qta2 || null, unitario: record.unitario || zero, tipo_r: record.tipo_r || 'A',
});

export const sizesOf = ({ taglie }: RowRecord, row: number): NewRow<'documenti_r_tg'>[] =>
  (taglie ?? []).map((size) => ({ ...picked(size, ['id_r_tg_mrv', 'id_taglia', 'qta', 'unitario']), id_rigo_app: row }));
