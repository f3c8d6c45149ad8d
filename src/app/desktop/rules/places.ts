// Decides where the tiles of the desktop stand.

export type Layout = 2 | 3 | 4;
export interface Place { readonly codice: string; readonly riga: number; readonly colonna: number }
/** A cell, counted in reading order. `after` is true when the finger is in the right half of the cell. */
export interface Target { readonly cell: number; readonly after: boolean }

/** The number of columns. */
export function Desk_getLayout(width: number, height: number): Layout {
  const short = Math.min(width, height);
  return short <= 480 ? 2 : short <= 1024 ? 3 : 4;
}

/** The height of a tile in pixels. */
export const Desk_getTileHeight = (layout: Layout): number => ({ 2: 90, 3: 180, 4: 210 })[layout];

export const cellOf = ({ riga, colonna }: Place, layout: Layout): number => riga * layout + colonna;
const at = (codice: string, cell: number, layout: Layout): Place => ({ codice, riga: Math.floor(cell / layout), colonna: cell % layout });
const inOrder = (cells: ReadonlyMap<number, string>, layout: Layout): Place[] =>
  [...cells].sort(([a], [b]) => a - b).map(([cell, code]) => at(code, cell, layout));

/** The first cell, in reading order, that no tile stands on. */
function firstFree(cells: ReadonlyMap<number, string>, from = 0): number {
  let cell = from;
  while (cells.has(cell)) cell++;
  return cell;
}

/** The stored places of the allowed tiles. A tile without a place, or with a place that is taken, gets the first empty cell. */
export function arranged(stored: readonly Place[], allowed: readonly string[], layout: Layout): Place[] {
  const cells = new Map<number, string>();
  const missing = new Set(allowed);
  for (const place of stored) {
    const cell = cellOf(place, layout);
    if (!cells.has(cell) && missing.delete(place.codice)) cells.set(cell, place.codice);
  }
  for (const code of missing) cells.set(firstFree(cells), code);
  return inOrder(cells, layout);
}

/** Puts a tile on a cell. A tile that is already there moves to the next cell, and so do those behind it, up to the next empty cell. */
export function dropped(places: readonly Place[], code: string, target: Target, layout: Layout): Place[] {
  const cells = new Map(places.filter(({ codice }) => codice !== code).map((place) => [cellOf(place, layout), place.codice]));
  const cell = target.after && cells.has(target.cell) ? target.cell + 1 : target.cell;
  for (let free = firstFree(cells, target.cell); free > cell; free--) cells.set(free, cells.get(free - 1)!);
  cells.set(cell, code);
  return inOrder(cells, layout);
}
