// Fingers often tap twice. By the second tap something else may be there: the next customer of a list, or the next step of a wizard.

/** Two taps belong together if they are at most so many milliseconds and pixels apart. */
const [PAUSE, DISTANCE] = [350, 30];

interface Tap { readonly time: number; readonly x: number; readonly y: number; readonly isOnButton: boolean }

let latest: Tap | undefined;
globalThis.addEventListener?.('pointerdown', ({ timeStamp: time, clientX: x, clientY: y, pointerType, target }) => {
  latest = { time, x, y, isOnButton: pointerType === 'touch' && target instanceof Element && target.closest('button') !== null }; // a switch has changed already
}, { capture: true, passive: true });

/** The tap that the last work began with. */
let before: Tap | undefined;

/** Whether the work that is about to begin comes from the second tap on a button. */
export function isSecondTap(): boolean {
  const [first, second] = [before, latest];
  before = second;
  return first !== undefined && second !== undefined && first !== second && second.isOnButton
    && second.time - first.time < PAUSE && Math.hypot(second.x - first.x, second.y - first.y) < DISTANCE;
}
