/** Keeps an element visible while a panel at the bottom edge covers part of the page, until the returned function is called. */
export function keepInSight(element: Element, cover: HTMLElement): () => void {
  const scrollers = scrollersOf(element);
  const observer = new ResizeObserver(() => {
    const hidden = (): number => element.getBoundingClientRect().bottom + 8 - (innerHeight - cover.offsetHeight);
    if (hidden() <= 0) return;
    scrollers[0]?.style.setProperty('padding-bottom', `${cover.offsetHeight}px`); // the last element can be scrolled up only if there is room below it
    for (const scroller of scrollers) scroller.scrollBy({ top: Math.max(0, hidden()) });
  });
  observer.observe(cover, { box: 'border-box' }); // on a phone with a home bar the cover gets its bottom padding after it has opened
  return () => {
    observer.disconnect();
    scrollers[0]?.style.removeProperty('padding-bottom');
  };
}

/** The scrolling elements around this one, from the inside out. */
function scrollersOf(element: Element): HTMLElement[] {
  const around = element.parentElement;
  if (!around) return [];
  return [...(/auto|scroll/.test(getComputedStyle(around).overflowY) ? [around] : []), ...scrollersOf(around)];
}
