/** Keeps an element in sight while a panel at the bottom edge covers part of the page; the answer ends that. */
export function keepInSight(element: Element, cover: HTMLElement): () => void {
  const scroller = scrollerOf(element);
  const observer = new ResizeObserver(() => {
    if (!scroller) return;
    const hidden = (): number => element.getBoundingClientRect().bottom + 8 - (innerHeight - cover.offsetHeight);
    if (hidden() <= 0) return;
    scroller.style.paddingBottom = `${cover.offsetHeight}px`; // what is last has nothing below it to scroll up by
    scroller.scrollBy({ top: hidden() });
  });
  observer.observe(cover);
  return () => {
    observer.disconnect();
    scroller?.style.removeProperty('padding-bottom');
  };
}

/** The next element around this one that scrolls, also in the shadow of an <ion-content>. */
function scrollerOf(element: Element): HTMLElement | undefined {
  const around = element.assignedSlot ?? element.parentElement ?? (element.getRootNode() as ShadowRoot).host;
  if (!around) return undefined;
  return /auto|scroll/.test(getComputedStyle(around).overflowY) ? (around as HTMLElement) : scrollerOf(around);
}
