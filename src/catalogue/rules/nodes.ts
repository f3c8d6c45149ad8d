// The tree of a catalogue.
import type { NodeRecord } from '../record.ts';

export interface CatalogueNode {
  readonly id: number;
  readonly title: string;
  readonly parent: CatalogueNode | undefined;
  readonly nodes: readonly CatalogueNode[];
  readonly withPictures: boolean;
  /** Whether it opens with its articles, and not with the nodes below it. */
  readonly listsArticles: boolean;
  /** Descriptions in markup, by language. */
  readonly descriptions: Readonly<Record<string, string | undefined>>;
}

export const nodesOf = (records: readonly NodeRecord[] = [], parent?: CatalogueNode): CatalogueNode[] => records.map((record) => {
  const { idcat, text = '', im: withPictures = false, leaf = false, txt_nodo = {} } = record;
  const node = { id: idcat, title: text, parent, nodes: [] as readonly CatalogueNode[], withPictures, listsArticles: leaf || !withPictures, descriptions: txt_nodo };
  node.nodes = nodesOf(record.items, node);
  return node;
});

/** The way down to a node, which is the last one. */
export const pathTo = (node: CatalogueNode | undefined): CatalogueNode[] => (node ? [...pathTo(node.parent), node] : []);

/** The nodes that the tree shows when it is unfolded down to a node. Only one node of each level is unfolded. */
export const visible = (nodes: readonly CatalogueNode[], unfolded: CatalogueNode | undefined): CatalogueNode[] => {
  const path = pathTo(unfolded);
  return nodes.flatMap((node) => [node, ...(path.includes(node) ? visible(node.nodes, unfolded) : [])]);
};
