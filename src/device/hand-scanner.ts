// Hears hand scanners. They type like a keyboard, wherever the focus is, but faster than people, and press Enter at the end.

/** The longest pause between two keys of a scanner, in milliseconds. */
const PAUSE = 50;

/** The length of the shortest barcode. People can press a key or two and Enter as fast. */
const SHORTEST = 3;

interface Hearing {
  /** Whether barcodes are wanted now. */
  readonly isOn: () => boolean;
  readonly tell: (code: string) => void;
  /** Once it is aborted, nothing more is told. */
  readonly signal: AbortSignal;
}

/** Tells each barcode that is scanned. No field, keypad or message gets its keys; those that a person presses arrive there a moment later. */
export function whenScanned({ isOn, tell, signal }: Hearing): void {
  let held: KeyboardEvent[] = [];
  let pause: ReturnType<typeof setTimeout> | undefined;
  const taken = (): KeyboardEvent[] => {
    const keys = held;
    held = [];
    clearTimeout(pause);
    return keys;
  };
  const passOn = (): void => taken().forEach(pressAgain);
  addEventListener('keydown', (event) => {
    if (pressedAgain.has(event) || event.key === 'Shift') return;
    if (held.length && event.timeStamp - held.at(-1)!.timeStamp > PAUSE) passOn();
    const isEnd = event.key === 'Enter' && held.length >= SHORTEST;
    const isPart = isCharacter(event) && (event.key !== ' ' || held.length > 0) && isOn(); // a blank alone presses a button
    if (!isEnd && !isPart) return passOn();
    event.preventDefault();
    event.stopImmediatePropagation();
    if (isEnd) return tell(taken().map(({ key }) => key).join(''));
    held.push(event);
    clearTimeout(pause);
    pause = setTimeout(passOn, PAUSE);
  }, { capture: true, signal });
}

const isCharacter = ({ key, repeat, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean => key.length === 1 && !repeat && !ctrlKey && !altKey && !metaKey;

const pressedAgain = new WeakSet<Event>();

/** Presses a key again that was held back, in what has the focus by now. The browser itself doesn't type what a program presses. */
function pressAgain(event: KeyboardEvent): void {
  const again = new KeyboardEvent('keydown', event);
  pressedAgain.add(again);
  if (document.activeElement!.dispatchEvent(again)) document.execCommand('insertText', false, event.key);
}
