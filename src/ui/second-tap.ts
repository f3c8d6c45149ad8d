// Fingers often tap twice. By the second tap something else may be there: the next customer of a list, the next step of a wizard, or a panel that has just opened.
// So it doesn't count.
import { effect } from '@preact/signals-core';
import { drawn } from './drawn.ts';
import { isMasked } from './mask.ts';

/** Two taps belong together if the second one follows so many milliseconds after the user can see what the first has done, and at most so many pixels away. */
const [PAUSE, DISTANCE] = [350, 30];

interface Tap {
  readonly x: number;
  readonly y: number;
  readonly isTouch: boolean;
  readonly time: number;
  /** When the user could see what it has done. */
  seen: number;
  /** The button that it has reached, or another element. */
  target?: Element;
  /** Whether it has started some work. */
  works?: boolean;
}

/** The last tap, and the one before it. */
let [latest, former]: (Tap | undefined)[] = [];

async function watch(tap: Tap): Promise<void> {
  tap.seen = Infinity;
  await drawn();
  tap.seen = performance.now();
}

/** What the user waits for counts as done by his last tap: a page, a question or a failure appears when the mask goes, perhaps just under his finger. */
effect(() => {
  const waits = isMasked();
  if (!latest) return;
  latest.works ||= waits;
  if (!waits) void watch(latest);
});

const isSecond = (first: Tap, second: Tap): boolean =>
  second.isTouch && second.time - first.seen < PAUSE && Math.hypot(second.x - first.x, second.y - first.y) < DISTANCE;

const buttonOf = (element: Element): Element => element.closest('button') ?? element;

/** Whether a button has gone since it was tapped, or is covered. */
function isGone({ x, y, target }: Tap): boolean {
  const there = document.elementFromPoint(x, y);
  return target !== undefined && there !== null && buttonOf(there) !== target;
}

/** Whether something else may be under the finger by now: the first tap has started some work, or another element is where its button was. */
const mayHitAnother = (first: Tap, second: Tap): boolean => first.works || (first.target !== second.target && isGone(first));

/** Whether the finger has come down a second time after a tap that has changed what is under it. */
export const isSecondTap = (): boolean => latest !== undefined && former !== undefined && isSecond(former, latest) && mayHitAnother(former, latest);

globalThis.addEventListener?.('pointerdown', ({ timeStamp: time, clientX: x, clientY: y, pointerType }) => {
  [latest, former] = [{ time, seen: time, x, y, isTouch: pointerType === 'touch' }, latest];
}, { capture: true, passive: true });

/** A button that is pressed with a key is not tapped: Enter presses that of a search field, and a digit its own on the keypad. */
globalThis.addEventListener?.('keydown', () => { latest = former = undefined; }, { capture: true, passive: true });

globalThis.addEventListener?.('click', (event) => {
  if (!latest || !(event.target instanceof Element)) return;
  latest.target = buttonOf(event.target);
  const canBeIgnored = latest.target.matches('button, .frame, ion-backdrop'); // a switch has changed already
  if (canBeIgnored && isSecondTap()) {
    event.stopImmediatePropagation();
    event.preventDefault();
    latest = former; // a third tap is compared with the first
  } else void watch(latest);
}, { capture: true });
