import { searchOutline } from 'ionicons/icons';
import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { changesOf } from '#base/tables.ts';
import { text } from '#base/texts.ts';
import { attempt } from './act.ts';
import './list-page.ts';
import { empty } from './pieces.ts';
import { View } from './view.ts';

const PAGE = 50;

export interface Source<T> {
  /** The tables that the records come from: the list follows their changes. */
  readonly tables: readonly string[];
  /** Up to `limit` records that match the text, from `offset` on. */
  page(search: string, offset: number, limit: number): Promise<T[]>;
}

/** A searchable list that loads page by page. */
@customElement('paged-list')
export class PagedList<T extends { id: unknown }> extends View {
  /** Another source begins a new list. */
  @property({ attribute: false }) source!: Source<T>;
  /** Draws a record. It follows the shared values that it reads, not the state of the screen that gives it. */
  @property({ attribute: false }) row!: (record: T) => TemplateResult;
  /** What to look for, when the page has a search field of its own; else the list shows one. */
  @property({ attribute: false }) search?: string;
  @state() private records: readonly T[] = [];
  @state() private complete = false;
  private typed = '';
  private changes = 0;
  private loads = 0;

  /** Loads anew as many records as are shown. */
  override initialize(): Promise<void> {
    this.changes = changesOf(this.source.tables);
    return this.load(0, Math.max(PAGE, this.records.length));
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    if (this.hasUpdated && (changed.has('source') || changed.has('search'))) void attempt(() => this.begin());
    else if (changesOf(this.source.tables) !== this.changes) void attempt(() => this.initialize());
  }

  /** Shows the first page of something else. */
  private async begin(): Promise<void> {
    this.changes = changesOf(this.source.tables);
    await this.load(0, PAGE);
    await this.querySelector('ion-content')!.scrollToTop();
  }

  /** Puts a page behind the first `offset` records. */
  private async load(offset: number, limit: number): Promise<void> {
    if (offset === 0) this.loads++; // a new beginning overtakes every load before it
    const { loads } = this;
    const page = await this.source.page(this.search ?? this.typed, offset, limit);
    if (loads !== this.loads || offset > this.records.length) return;
    this.records = [...this.records.slice(0, offset), ...page];
    this.complete = page.length < limit;
    await this.updateComplete;
  }

  protected override render(): TemplateResult {
    return html`
      ${this.search === undefined ? html`<ion-toolbar><ion-searchbar debounce="150" @ionInput=${this.filter}></ion-searchbar></ion-toolbar>` : nothing}
      <ion-content>
        <div>${this.pages()}</div>
        ${this.complete && this.records.length === 0 ? empty(searchOutline, text('mob.G_NoData')) : nothing}
        <ion-infinite-scroll ?disabled=${this.complete} @ionInfinite=${this.more}>
          <ion-infinite-scroll-content></ion-infinite-scroll-content>
        </ion-infinite-scroll>
      </ion-content>`;
  }

  private pages(): TemplateResult[] {
    return Array.from({ length: Math.ceil(this.records.length / PAGE) }, (_, i) =>
      html`<list-page .records=${this.records.slice(i * PAGE, (i + 1) * PAGE)} .row=${this.row}></list-page>`);
  }

  private filter(event: CustomEvent<{ value?: string | null }>): void {
    this.typed = event.detail.value ?? '';
    void attempt(() => this.begin());
  }

  private async more(event: CustomEvent & { target: HTMLIonInfiniteScrollElement }): Promise<void> {
    await attempt(() => this.load(this.records.length, PAGE));
    await event.target.complete();
  }
}
