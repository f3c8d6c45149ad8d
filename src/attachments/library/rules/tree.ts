/** A category or keyword. Each is followed by those below it. */
export interface FilterNode {
  readonly id_filtro: number;
  readonly padre?: number | null | undefined;
  /** The depth, from 0. */
  readonly livello: number;
  readonly desc: string;
}

/** Whether nothing is below a node. */
export const isLeaf = (nodes: readonly FilterNode[], node: FilterNode): boolean => nodes[nodes.indexOf(node) + 1]?.livello !== node.livello + 1;

/** The nodes that can be seen: those at the top, and those right below an unfolded one. */
export function visibleNodes(nodes: readonly FilterNode[], unfolded: ReadonlySet<FilterNode>): FilterNode[] {
  let depth = 0; // down to which the nodes can be seen
  return nodes.filter((node) => {
    if (node.livello > depth) return false;
    depth = node.livello + (unfolded.has(node) ? 1 : 0);
    return true;
  });
}

/** Unfolds a node, or folds it with everything below it. */
export function turned(nodes: readonly FilterNode[], unfolded: ReadonlySet<FilterNode>, node: FilterNode): Set<FilterNode> {
  if (!unfolded.has(node)) return new Set([...unfolded, node]);
  const after = nodes.slice(nodes.indexOf(node) + 1);
  const end = after.findIndex(({ livello }) => livello <= node.livello);
  const folded = new Set([node, ...end < 0 ? after : after.slice(0, end)]);
  return new Set([...unfolded].filter((one) => !folded.has(one)));
}
