// The installation of a case as the server sends it, and the rows that store it.
import type { NewRow } from '#database/insert.ts';
import type { PraImpiantiTRow, PraticheArtRow } from '#database/rows.ts';
import type { InstallationFile, InstallationNode, OnlineNode } from './node.ts';

/** A row of work that the server knows. */
export interface WorkRecord extends Partial<Omit<PraticheArtRow, 'id_pratica_art' | 'id_articolo'>> {
  readonly id_pratica_art: number;
  readonly id_articolo: number;
  readonly matricole?: readonly string[];
  readonly pratiche_doc?: readonly { readonly id_pratica_doc: number; readonly cod_doc: string; readonly nr_doc_web: string | number }[];
}

export interface NodeRecord extends Omit<Partial<InstallationNode>, 'sel'>, OnlineNode {
  readonly sel: boolean;
  readonly comme?: readonly { readonly cod_comm: string; readonly des_comm: string }[];
  readonly pra_art?: readonly WorkRecord[];
}

export interface InstallationRecord {
  readonly info: Omit<PraImpiantiTRow, 'id_pra_imp_t_app' | 'id_pratica_t'> & Pick<OnlineNode, 'attributi'> & { readonly allegati?: readonly InstallationFile[] };
  /** In the order of the tree. */
  readonly risultato: readonly NodeRecord[];
  /** The operations of the company. */
  readonly operazioni: readonly NewRow<'cfg_tab'>[];
}

/** Some members of a record. Zero and an empty text become NULL. */
const given = <T extends object, K extends keyof T & string>(record: T, members: readonly K[]): { [M in K]: NonNullable<T[M]> | null } =>
  Object.fromEntries(members.map((member) => [member, record[member] || null])) as { [M in K]: NonNullable<T[M]> | null };

interface Place { readonly tree: number; readonly position: number }

const placed = ({ livello, sel }: NodeRecord, { tree, position }: Place) => ({ id_pra_imp_t_app: tree, livello: livello ?? 0, ordinamento: position, sel: sel ? 'S' : 'N' });

export const groupRow = (node: NodeRecord, place: Place): NewRow<'pra_impianti_rag'> => ({
  ...given(node, ['id_imp_rag', 'titolo', 'desc_f', 'descr', 'id_p_rag', 'eti_cod_pian', 'cod_pian', 'desc_pra_pian', 'cod_doc_erp', 'id_pra_imp_r', 'num_doc_erp', 'dt_scad_con']),
  ...placed(node, place),
});

export const componentRow = (node: NodeRecord, place: Place): NewRow<'pra_impianti_r'> => ({
  ...given(node, ['id_imp_r', 'note', 'qta', 'matri', 'id_p_rag', 'id_art', 'descr', 'cod_art', 'dt_inizio', 'id_pra_imp_r']), ...placed(node, place),
});

export const fileRow = (file: InstallationFile, ordinamento: number): NewRow<'impianto_allegati'> => ({
  ...given(file, ['area', 'tipo_tp', 'desc_tp', 'area_tp', 'id_allegato', 'name', 'desc', 'mime_type', 'dim_kb', 'ute_ins', 'path', 'dt_ini']), ordinamento,
});

export const workRow = (id_pratica_t: number, record: WorkRecord): NewRow<'pratiche_art'> => ({
  ...given(record, [
    'id_pratica_art', 'id_articolo', 'data_operazione', 'imp_netto_rigo', 'id_pratica_imp_r', 'um', 'qta', 'ora_inizio', 'ora_fine', 'des_art_sost', 'tot_costo_standard', 'tipo_rigo',
    'costo_unitario', 'importo', 'des_sconto', 'p1', 'p2', 'p3', 'p4', 'p5', 'p6', 'id_utente', 'id_iva', 'cod_deposito', 'note_pub', 'note', 'info_1', 'tot_ricambi', 'whenlog',
    'rif_id_doc_r',
  ]),
  id_pratica_t, des_deposito: record.des_deposito?.trim() || null, sn_garanzia: record.sn_garanzia || 'N', sn_doc_generato: record.sn_doc_generato || 'N',
  sn_modificato: 'N', sn_eliminato: 'N',
});
