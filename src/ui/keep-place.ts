import type { ReactiveController } from 'lit';
import { drawn } from './drawn.ts';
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
    if (this.width > 0 && this.topmost) void show(this.topmost);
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
    if (this.list.clientWidth !== this.width) return; // it has just been turned, and that has moved the rows
    const { left, width, top } = this.list.getBoundingClientRect();
    this.topmost = document.elementFromPoint(left + width / 4, top + 1)?.closest('list-sheet > *');
  }
}

/** Scrolls to a row. Rows above it may get their real height only then, and on iPhones and iPads they would push it away. */
async function show(row: Element): Promise<void> {
  row.scrollIntoView();
  await drawn();
  row.scrollIntoView();
}
