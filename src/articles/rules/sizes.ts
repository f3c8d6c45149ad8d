/** A size of a size table, as its file has it: id, label and position. */
export interface Size { readonly idt: string; readonly ctg: string; readonly pos: string }

/** The sizes in their order. Positions are texts, but 10 comes after 9. */
export const inOrder = (sizes: readonly Size[]): Size[] => [...sizes].sort((a, b) => Number(a.pos) - Number(b.pos));

/** The id of the colour of articles that have sizes but no colours. */
export const NO_COLOUR = '0';
