import type { Layout } from './layout.ts';

/** A part of a layout that fits on one page, and the table head that is repeated above it. */
export interface Slice { readonly top: number; readonly bottom: number; readonly head?: Layout['heads'][number] | undefined }

/** Cuts a layout into pages of this height. What must stay whole moves to the next page, unless it is higher than a page. */
export function pagesOf(layout: Layout, height: number): Slice[] {
  const slices: Slice[] = [];
  let top = 0;
  do {
    const head = layout.heads.find((head) => head.bottom < top + 1 && top < head.end - 1 && head.bottom - head.top < height / 2); // a higher one would leave no room
    const bottom = cut(layout, top, height - (head ? head.bottom - head.top : 0));
    slices.push({ top, bottom, head });
    top = bottom;
  } while (top < layout.height - 1);
  return slices;
}

function cut({ height, whole, breaks }: Layout, top: number, room: number): number {
  let bottom = Math.min(top + room, height);
  const isCut = ([from, to]: readonly [number, number]): boolean => from < bottom - .5 && to > bottom + .5 && from > top + 1 && to - from < room;
  if (bottom < height) for (let split = whole.find(isCut); split; split = whole.find(isCut)) bottom = split[0];
  return Math.min(bottom, ...breaks.filter((place) => place > top + 1));
}
