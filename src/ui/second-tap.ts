// Fingers often tap twice. By the second tap something else may be there: the next customer of a list, or the next step of a wizard. So it doesn't count.

/** Two taps belong together if they are at most so many milliseconds and pixels apart. */
const [PAUSE, DISTANCE] = [350, 30];

interface Tap { readonly time: number; readonly x: number; readonly y: number; readonly isTouch: boolean }

let latest: Tap | undefined;
/** The last tap that has started some work. */
let working: Tap | undefined;

/** Is called when a tap starts some work. */
export function noteWork(): void {
  working = latest;
}

const isSecond = (first: Tap, second: Tap): boolean =>
  first !== second && second.isTouch && second.time - first.time < PAUSE && Math.hypot(second.x - first.x, second.y - first.y) < DISTANCE;

globalThis.addEventListener?.('pointerdown', ({ timeStamp: time, clientX: x, clientY: y, pointerType }) => {
  latest = { time, x, y, isTouch: pointerType === 'touch' };
}, { capture: true, passive: true });

globalThis.addEventListener?.('click', (event) => {
  const isOnButton = event.target instanceof Element && event.target.closest('button') !== null; // a switch has changed already
  if (!isOnButton || !working || !latest || !isSecond(working, latest)) return;
  event.stopImmediatePropagation();
  event.preventDefault();
  noteWork(); // a third tap belongs to the second
}, { capture: true });
