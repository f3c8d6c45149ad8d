import type { PointGroup } from 'signature_pad';

/** A part of a picture, in pixels. */
export interface Box { readonly x: number; readonly y: number; readonly width: number; readonly height: number }

/**
 * Finds the part of a picture that is drawn, with a margin of 5 pixels. An empty picture has no such part. `data` has four bytes for each pixel, and the last one
 * says how opaque it is.
 */
export function inkBox({ data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>): Box | undefined {
  let [left, right, top, bottom] = [width, -1, height, -1];
  for (let i = 3; i < data.length; i += 4) {
    if (data[i] === 0) continue;
    const [x, y] = [((i - 3) / 4) % width, Math.floor((i - 3) / 4 / width)];
    [left, right, top, bottom] = [Math.min(left, x), Math.max(right, x), Math.min(top, y), Math.max(bottom, y)];
  }
  if (right < 0) return undefined;
  return { x: left - 5, y: top - 5, width: right - left + 10, height: bottom - top + 10 };
}

/** Strokes in another size, with a pen as much finer or thicker. */
export const scaled = (strokes: readonly PointGroup[], by: number): PointGroup[] => strokes.map((stroke) => ({
  ...stroke, minWidth: stroke.minWidth * by, maxWidth: stroke.maxWidth * by, points: stroke.points.map((point) => ({ ...point, x: point.x * by, y: point.y * by })),
}));
