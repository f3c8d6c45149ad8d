import { attempt } from './act.ts';
import { awaited } from './mask.ts';

const FAR = 64; // the page must be pulled at least as far, in pixels

/** Lets the user pull a page down to load it again: `<div class="scroll" @touchstart=${refresher(() => this.load())}>`. */
export const refresher = (load: () => Promise<unknown>) => (start: TouchEvent): void => {
  const area = start.currentTarget as HTMLElement;
  if (area.scrollTop > 0 || area.querySelector('.pulled')) return;
  const from = start.touches[0]!;
  const over = new AbortController();
  const sign = document.createElement('span');
  sign.className = 'spinner pulled';
  let way = 0;
  const move = ({ touches: [to] }: TouchEvent): void => {
    const [x, y] = [to!.clientX - from.clientX, to!.clientY - from.clientY];
    way = area.scrollTop <= 0 && y > 2 * Math.abs(x) ? Math.min(FAR, y / 2) : 0; // the sign follows half as fast, so that nobody loads by accident
    sign.style.translate = `0 ${way}px`;
    if (way > 0 && !sign.isConnected) area.append(sign);
  };
  const end = async ({ type }: Event): Promise<void> => {
    over.abort();
    if (type === 'touchend' && way === FAR) await attempt(() => awaited(load()));
    sign.remove();
  };
  area.addEventListener('touchmove', move, { passive: true, signal: over.signal });
  for (const type of ['touchend', 'touchcancel']) area.addEventListener(type, end, { signal: over.signal });
};
