// The tree of a catalogue.

/** A node as the server sends it. */
export interface NodeRecord {
  readonly text?: string;
  readonly leaf?: boolean;
  readonly idcat?: string | number;
  /** True or "S": what it contains is shown with pictures. */
  readonly im?: unknown;
  /** Descriptions in several languages, as JSON text. */
  readonly txt_nodo?: string | null;
  readonly items?: readonly NodeRecord[];
}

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
  const withPictures = record.im === true || record.im === 'S';
  const node = {
    id: Number(record.idcat), title: record.text ?? '', parent, nodes: [] as readonly CatalogueNode[], withPictures,
    listsArticles: Boolean(record.leaf) || !withPictures, descriptions: read(record.txt_nodo),
  };
  node.nodes = nodesOf(record.items, node);
  return node;
});

function read(json: string | null | undefined): CatalogueNode['descriptions'] {
  try {
    return JSON.parse(json || '{}') as CatalogueNode['descriptions'] | null ?? {};
  } catch {
    return {}; // a node without a readable description has none
  }
}

/** The way down to a node, which is the last one. */
export const pathTo = (node: CatalogueNode | undefined): CatalogueNode[] => (node ? [...pathTo(node.parent), node] : []);

/** The nodes that the tree shows when it is unfolded down to a node. Only one node of each level is unfolded. */
export const visible = (nodes: readonly CatalogueNode[], unfolded: CatalogueNode | undefined): CatalogueNode[] => {
  const path = pathTo(unfolded);
  return nodes.flatMap((node) => [node, ...(path.includes(node) ? visible(node.nodes, unfolded) : [])]);
};
