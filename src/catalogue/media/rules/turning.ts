// How a finger turns the frames of a view, and how two fingers zoom into one of them.

/** How far a frame is zoomed, and where its top left corner is. */
export interface Pose { readonly scale: number; readonly x: number; readonly y: number }
export interface Point { readonly x: number; readonly y: number }
export interface Size { readonly width: number; readonly height: number }

export const unzoomed: Pose = { scale: 1, x: 0, y: 0 };

const LEAST = 0.999;
const MOST = 4;
/** The distance in pixels that turns one frame. */
const STEP = 5;

const between = (least: number, value: number, most: number): number => Math.min(Math.max(value, least), most);

/** A zoomed frame always fills the view. */
function kept({ scale, x, y }: Pose, { width, height }: Size): Pose {
  const beyond = Math.max(scale - 1, 0);
  return { scale, x: between(-Math.ceil(beyond * width), x, 0), y: between(-Math.ceil(beyond * height), y, 0) };
}

/** Moves a zoomed frame. */
export const moved = ({ scale, x, y }: Pose, by: Point, size: Size): Pose => kept({ scale, x: x + by.x, y: y + by.y }, size);

/** Zooms a frame so that the point between the fingers stays between them. `ratio` is that of their distances now and at first. */
export function pinched(from: Pose, { ratio, centre, by }: { ratio: number; centre: Point; by: Point }, size: Size): Pose {
  const scale = between(LEAST, from.scale * ratio, MOST);
  const grown = scale / from.scale - 1;
  return kept({ scale, x: from.x + by.x - (centre.x - from.x) * grown, y: from.y + by.y - (centre.y - from.y) * grown }, size);
}

/** A finger that moves sideways: where it is, its direction, and where it was when the last frame was turned. */
export interface Swipe { readonly at: number; readonly way: number; readonly turnedAt: number }

/** Follows the finger. The frame turns with it: `turn` is 1 for the next one, which comes when it moves to the left. */
export function swiped({ at, way, turnedAt }: Swipe, x: number): { swipe: Swipe; turn: -1 | 0 | 1 } {
  const now = Math.sign(x - at);
  if (now !== 0 && now !== way) return { swipe: { at: x, way: now, turnedAt: x }, turn: 0 };
  if (Math.abs(x - turnedAt) < STEP) return { swipe: { at: x, way, turnedAt }, turn: 0 };
  return { swipe: { at: x, way, turnedAt: x }, turn: way < 0 ? 1 : -1 };
}
