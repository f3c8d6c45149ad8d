import type { Installation, InstallationNode } from '../node.ts';
import { pathTo } from './tree.ts';

/** What a page about a part of an installation has in its head. */
export interface InstallationTexts {
  readonly installation: string;
  /** The groups that the part belongs to. */
  readonly groups: string;
  readonly components: string;
}

/** The texts for a part of an installation or, without one, for all of it. */
export function textsFor({ head, nodes }: Installation, node?: InstallationNode): InstallationTexts {
  const path = node ? pathTo(nodes, node) : [];
  return {
    installation: [head.codice, head.descrizione].filter(Boolean).join(' - '),
    groups: path.filter(({ id_imp_rag }) => id_imp_rag).map(({ descr, titolo }) => [descr, titolo].filter(Boolean).join(' ')).join(' - '),
    components: path.filter(({ id_imp_r }) => id_imp_r).map(({ cod_art, descr }) => [cod_art, descr].filter(Boolean).join(' ')).join(' - '),
  };
}
