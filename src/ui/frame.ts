// What opens over a page: panels and menus stand in a frame that covers it.

interface Frame {
  /** The class names of the frame. See panels.css. */
  readonly look?: string;
  /** The content stands next to this element. */
  readonly anchor?: Element | null;
  /** Is called after a tap outside the content. */
  leave(): void;
}

/** Shows an element in a frame, and returns the function that removes the frame again. */
export function openFrame(content: HTMLElement, { look = '', anchor, leave }: Frame): () => void {
  const frame = document.createElement('div');
  frame.className = `frame ${anchor ? 'anchored' : ''} ${look}`;
  frame.style.zIndex = aboveAll();
  frame.onclick = ({ target }) => { if (target === frame) leave(); };
  frame.onkeydown = ({ key }) => { if (key === 'Escape') leave(); };
  const over = new AbortController();
  const { signal } = over;
  if (anchor) {
    placeAt(frame, anchor);
    addEventListener('resize', () => placeAt(frame, anchor), { signal });
  }
  frame.append(content);
  document.querySelector('ion-app')!.append(frame);
  document.addEventListener('focusin', ({ target }) => { if (isCovered(target as Element, frame)) content.focus({ preventScroll: true }); }, { signal });
  return () => {
    over.abort();
    frame.remove();
  };
}

/** As high as the highest notice or frame, because what is added later covers what is equally high. Ionic puts each message box higher than the last, from 20,000 on. */
const aboveAll = (): string => String(Math.max(20_000, ...Array.from(document.querySelectorAll<HTMLElement>('ion-toast, .frame'), ({ style }) => Number(style.zIndex))));

/** Whether an element is under a frame. The keyboard can't reach it there. */
const isCovered = (element: Element, frame: Element): boolean =>
  !frame.contains(element) && element.closest('#screens, .frame') !== null && [...document.querySelectorAll('.frame:not(.overlay-hidden)')].at(-1) === frame;

/** Places the content below or above its anchor, aligned with its left or right edge, where there is more room. If it is too high, it covers the anchor. */
function placeAt(frame: HTMLElement, anchor: Element): void {
  const { top, bottom, left, right } = anchor.getBoundingClientRect();
  const below = top + bottom < innerHeight;
  const level = left + right <= innerWidth;
  Object.assign(frame.style, {
    justifyContent: below ? 'flex-start' : 'flex-end', alignItems: level ? 'flex-start' : 'flex-end',
    paddingLeft: `${level ? left : 0}px`, paddingRight: `${level ? 0 : innerWidth - right}px`,
  });
  frame.style.setProperty('--above', `${below ? bottom : 0}px`);
  frame.style.setProperty('--below', `${below ? 0 : innerHeight - top}px`);
}
