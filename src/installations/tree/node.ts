// The installation of a case: a tree of groups and components.
import type { ImpiantoAllegatiRow, PraImpiantiRagRow, PraImpiantiRRow, PraImpiantiTRow } from '#database/rows.ts';
import type { OnlineNode } from './record.ts';

export type InstallationFile = Omit<ImpiantoAllegatiRow, 'id_pra_imp_t_app' | 'id_pra_imp_rag_app' | 'id_pra_imp_r_app' | 'ordinamento'>;

interface Shared extends OnlineNode {
  /** The depth in the tree: 0 and 1 are groups, 2 and 3 components. */
  readonly livello: number;
  readonly ordinamento: number;
  /** "S" if the case is about it. */
  readonly sel: string | null;
  readonly descr: string | null;
  /** The id that it has in this case. Work refers to it. */
  readonly id_pra_imp_r: number | null;
  /** The server's id of the group that it belongs to. */
  readonly id_p_rag: number | null;
  /** The number of rows of work. */
  readonly nr_pra_art: number;
  readonly allegati: readonly InstallationFile[];
}

type Own<Row> = Partial<Omit<Row, keyof Shared>>;

/** A group has an `id_imp_rag`, a component an `id_imp_r`. */
export interface InstallationNode extends Shared, Own<PraImpiantiRagRow>, Own<PraImpiantiRRow> {}

export interface InstallationHead extends PraImpiantiTRow, Pick<OnlineNode, 'attributi'> {
  /** The number of rows of work on the case as a whole, also of those that wait to be deleted on the server. */
  readonly nr_pra_art: number;
  readonly allegati: readonly InstallationFile[];
}

export interface Installation {
  readonly head: InstallationHead;
  /** In the order of the tree. */
  readonly nodes: readonly InstallationNode[];
}
