import { getDisplayHeight, getDisplayWidth, idDev_getOrient } from '#device/screen.ts';

type Orientation = ReturnType<typeof idDev_getOrient>;

/** The size of the window. If it doesn't fit the orientation, because it is not updated yet or the keyboard is open, the size of the display counts. */
function size(orientation: Orientation): [width: number, height: number] {
  const [width, height] = [getDisplayWidth(), getDisplayHeight()];
  if (width <= height === (orientation === 'portrait')) return [width, height];
  const [short, long] = [screen.availWidth, screen.availHeight].sort((a, b) => a - b) as [number, number];
  return orientation === 'portrait' ? [short, long] : [long, short];
}

/** Calls a function each time the device is turned, with the new width and height. */
export function whenTurned(tell: (orientation: Orientation, width: number, height: number) => void): void {
  let before = idDev_getOrient();
  addEventListener('resize', () => {
    const now = idDev_getOrient();
    if (now === before) return;
    before = now;
    setTimeout(() => tell(now, ...size(now)), 100); // the window gets its new size a little later
  });
}
