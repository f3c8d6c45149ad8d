import { getDisplayHeight, getDisplayWidth, idDev_getOrient } from '#device/screen.ts';

type Orientation = ReturnType<typeof idDev_getOrient>;

/** A window that is still as before, or low because of the keyboard, does not fit the orientation: then the display's own sides count. */
function size(orientation: Orientation): [width: number, height: number] {
  const [width, height] = [getDisplayWidth(), getDisplayHeight()];
  if (width <= height === (orientation === 'portrait')) return [width, height];
  const [short, long] = [screen.availWidth, screen.availHeight].sort((a, b) => a - b) as [number, number];
  return orientation === 'portrait' ? [short, long] : [long, short];
}

/** Tells each time the device was turned, and the width and height that there are then. */
export function whenTurned(tell: (orientation: Orientation, width: number, height: number) => void): void {
  let before = idDev_getOrient();
  addEventListener('resize', () => {
    const now = idDev_getOrient();
    if (now === before) return;
    before = now;
    setTimeout(() => tell(now, ...size(now)), 100); // the window takes its new size a little later
  });
}
