const FAR = 64; // a swipe must be at least as long, in pixels

/** Lets a row follow the finger sideways. If it is released far enough, `act` is called: `@touchstart=${(event) => swipe(event, act)}`. */
export function swipe(start: TouchEvent, act: () => void): void {
  const row = start.currentTarget as HTMLElement;
  const from = start.touches[0]!;
  const over = new AbortController();
  let way = 0;
  const move = ({ touches: [to] }: TouchEvent): void => {
    const [x, y] = [to!.clientX - from.clientX, to!.clientY - from.clientY];
    way = Math.abs(x) > 2 * Math.abs(y) ? x : 0;
    row.style.translate = `${Math.max(-FAR, Math.min(FAR, way))}px`;
  };
  const end = (event: Event): void => {
    over.abort();
    row.style.translate = '';
    if (event.type === 'touchend' && Math.abs(way) >= FAR) act();
  };
  row.addEventListener('touchmove', move, { passive: true, signal: over.signal });
  for (const type of ['touchend', 'touchcancel']) row.addEventListener(type, end, { signal: over.signal });
}
