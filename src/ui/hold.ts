/** Calls a function when the user keeps a finger on an element: `@pointerdown=${(event) => hold(event, () => …)}`. This is not a tap. */
export function hold({ clientX, clientY }: PointerEvent, act: () => void): void {
  const over = new AbortController();
  const { signal } = over;
  const timer = setTimeout(() => {
    over.abort();
    ignoreClick();
    act();
  }, 400);
  signal.addEventListener('abort', () => clearTimeout(timer));
  const isFar = (event: PointerEvent): boolean => Math.hypot(event.clientX - clientX, event.clientY - clientY) > 10;
  for (const end of ['pointerup', 'pointercancel'] as const) addEventListener(end, () => over.abort(), { signal });
  addEventListener('pointermove', (event) => { if (isFar(event)) over.abort(); }, { signal });
}

/** A mouse reports a click when its button is released. */
function ignoreClick(): void {
  const ignore = (event: Event): void => event.stopPropagation();
  addEventListener('click', ignore, { capture: true, once: true });
  addEventListener('pointerdown', () => removeEventListener('click', ignore, true), { capture: true, once: true });
}
