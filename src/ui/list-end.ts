/** The end of a list that isn't complete. When the user comes closer to it than two screens, more is loaded: `<list-end .more=${this.more} ?hidden=${this.complete}>`. */
export class ListEnd extends HTMLElement {
  more!: () => Promise<unknown>;
  private area!: Element;

  connectedCallback(): void {
    this.area = this.closest('.scroll')!;
    this.area.addEventListener('scroll', this.look, { passive: true });
  }

  disconnectedCallback(): void {
    this.area.removeEventListener('scroll', this.look);
  }

  /** If the loading fails, the next scroll tries again. */
  private readonly look = async (): Promise<void> => {
    const isFar = (): boolean => this.getBoundingClientRect().top > 3 * this.area.clientHeight;
    if (!this.checkVisibility() || this.classList.contains('spinner') || isFar()) return;
    this.classList.add('spinner');
    await this.more().finally(() => this.classList.remove('spinner'));
  };
}
customElements.define('list-end', ListEnd);

declare global {
  interface HTMLElementTagNameMap { 'list-end': ListEnd }
}
