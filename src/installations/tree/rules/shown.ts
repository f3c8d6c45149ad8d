// Which parts of an installation the user sees.
import type { InstallationNode } from '../node.ts';
import { leadingTo } from './tree.ts';

type Part = Pick<InstallationNode, 'livello' | 'sel' | 'id_imp_rag' | 'id_imp_r'>;

/** Whether the case is about a part. */
export const isSelected = ({ sel }: Part): boolean => sel === 'S';

export const keyOf = ({ id_imp_rag, id_imp_r }: Part): string => `${id_imp_rag}/${id_imp_r}`;

/** Which parts the user wants to see. */
export interface ShownParts {
  /** Whether only those are shown that the case is about. */
  readonly onlySelected: boolean;
  /** Those that are unfolded. */
  readonly opened: ReadonlySet<string>;
  /** Those that the case was about when they were shown last. */
  readonly seen: ReadonlySet<string>;
}

export const shownAtFirst: ShownParts = { onlySelected: true, opened: new Set(), seen: new Set() };

/** Unfolds the way to each part that the case has not been about before. What the user has folded since stays so. */
export function withNew({ onlySelected, opened, seen }: ShownParts, parts: readonly Part[]): ShownParts {
  const isNew = (part: Part): boolean => isSelected(part) && !seen.has(keyOf(part));
  return { onlySelected, opened: new Set([...opened, ...leadingTo(parts, isNew).map(keyOf)]), seen: new Set(parts.filter(isSelected).map(keyOf)) };
}
