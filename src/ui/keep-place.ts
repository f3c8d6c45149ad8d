import type { ReactiveController } from 'lit';
import type { View } from './view.ts';

/** Keeps the topmost row of a list at the top when the device is turned, because rows then have other heights. */
export class KeepPlace implements ReactiveController {
  private readonly list: View;
  private topmost: Element | null | undefined;
  private width = 0;
  private rest?: ReturnType<typeof setTimeout>;
  private readonly resized = new ResizeObserver(() => {
    const { clientWidth } = this.list;
    if (clientWidth === 0 || clientWidth === this.width) return; // a hidden list keeps its place by itself
    if (this.width > 0) this.topmost?.scrollIntoView();
    this.width = clientWidth;
  });

  constructor(list: View) {
    this.list = list;
    list.addController(this);
  }

  hostConnected(): void {
    this.resized.observe(this.list);
  }

  hostDisconnected(): void {
    this.resized.disconnect();
  }

  /** Notes the topmost row after the user has scrolled. */
  readonly scrolled = (): void => {
    clearTimeout(this.rest);
    this.rest = setTimeout(() => this.note(), 150);
  };

  private note(): void {
    const { left, width, top } = this.list.getBoundingClientRect();
    this.topmost = document.elementFromPoint(left + width / 4, top + 1)?.closest('list-sheet > *');
  }
}
