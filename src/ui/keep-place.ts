import type { ReactiveController } from 'lit';
import { drawn } from './drawn.ts';
import type { View } from './view.ts';

/** Keeps the topmost row of a list at the top when the device is turned, because rows then have other heights. The list scrolls by itself or with what is around it. */
export class KeepPlace implements ReactiveController {
  private readonly list: View;
  private readonly parts: string;
  private topmost: Element | undefined;
  private width = 0;
  private rest?: ReturnType<typeof setTimeout>;
  private readonly resized = new ResizeObserver(() => {
    const { clientWidth } = this.list;
    if (clientWidth === 0 || clientWidth === this.width) return; // a hidden list keeps its place by itself
    if (this.width > 0) void this.turn();
    this.width = clientWidth;
  });

  private get around(): Element | null {
    return this.list.closest('.scroll');
  }

  /** `parts` is the selector of what holds the rows. */
  constructor(list: View, parts: string) {
    this.list = list;
    this.parts = parts;
    list.addController(this);
  }

  hostConnected(): void {
    this.resized.observe(this.list);
    this.around?.addEventListener('scroll', this.scrolled, { passive: true });
  }

  hostDisconnected(): void {
    this.resized.disconnect();
  }

  /** All rows are laid out once. Otherwise those above would get their new heights only when the user comes close, and on iPhones push the others down. */
  private async turn(): Promise<void> {
    this.list.classList.add('turned');
    this.topmost?.scrollIntoView();
    await drawn();
    this.list.classList.remove('turned');
  }

  /** Notes the topmost row after the user has scrolled. */
  readonly scrolled = (): void => {
    clearTimeout(this.rest);
    this.rest = setTimeout(() => this.note(), 150);
  };

  private note(): void {
    if (this.list.clientWidth !== this.width) return; // it has just been turned, and that has moved the rows
    const { top } = (this.around ?? this.list).getBoundingClientRect();
    const isShown = (element: Element): boolean => element.getBoundingClientRect().bottom > top + 1;
    const part = [...this.list.querySelectorAll(this.parts)].find(isShown);
    this.topmost = part && [...part.children, part].find(isShown);
  }
}
