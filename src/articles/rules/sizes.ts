import type { Size } from '../record.ts';

/** The sizes in their order. Positions are texts, but 10 comes after 9. */
export const inOrder = (sizes: readonly Size[]): Size[] => [...sizes].sort((a, b) => Number(a.pos ?? 0) - Number(b.pos ?? 0));

/** The id of the colour of articles that have sizes but no colours. */
export const NO_COLOUR = '0';
