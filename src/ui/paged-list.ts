import { searchOutline } from 'ionicons/icons';
import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { attempt } from './act.ts';
import './list-sheet.ts';
import { empty, searchField } from './pieces.ts';
import { View } from './view.ts';

const PAGE = 50;
/** Rows that are drawn together, or not at all while they are far from the screen. */
const SHEET = 10;

export interface Source<T> {
  /** The tables that the records come from: the list follows their changes. */
  readonly tables: readonly string[];
  /** Up to `limit` records that match the text, from `offset` on. Their order ends with a unique key, or records repeat and vanish between pages. */
  page(search: string, offset: number, limit: number): Promise<T[] | ServerPage<T>>;
}

/** A page as long as the server makes it: it says itself whether more will follow. */
export interface ServerPage<T> { readonly records: T[]; readonly last: boolean }

/** A source that knows its pages by their number, from 0 on. */
export function numberedPages<T>(load: (search: string, page: number) => Promise<ServerPage<T>>): Source<T> {
  let next = 0;
  let latest: Promise<unknown>;
  return {
    tables: [],
    async page(search, offset) {
      const number = offset === 0 ? 0 : next;
      const loading = load(search, number);
      latest = loading;
      const page = await loading;
      if (loading === latest) next = number + 1;
      return page;
    },
  };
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
  /** The title above a record's group; the source puts the records of a group together. */
  @property({ attribute: false }) group?: (record: T) => string;
  /** Fetches what is new when the list is pulled down. */
  @property({ attribute: false }) fetchLatestFn?: () => Promise<unknown>;
  /** What stands in the place of a list without records. */
  @property({ attribute: false }) none?: TemplateResult;
  @state() private records: readonly T[] = [];
  @state() private complete = false;
  private typed = '';
  private changes = 0;
  /** The load under way. */
  private loading: Promise<unknown> | undefined;
  private readonly appears = new IntersectionObserver(() => this.requestUpdate());

  override connectedCallback(): void {
    super.connectedCallback();
    this.appears.observe(this);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.appears.disconnect();
  }

  /** Loads anew as many records as are shown. */
  override initialize(): Promise<void> {
    return this.load(0, Math.max(PAGE, this.records.length));
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    if (this.hasUpdated && (changed.has('source') || changed.has('search'))) void attempt(() => this.begin());
    else if (!this.loading && changesOf(this.source.tables) !== this.changes && this.checkVisibility()) void attempt(() => this.initialize());
  }

  /** Shows the first page of something else. */
  private async begin(): Promise<void> {
    await this.load(0, PAGE);
    await this.querySelector('ion-content')!.scrollToTop();
  }

  /** Puts a page behind the first `offset` records. A load that began later, for another source or search, overtakes it. */
  private async load(offset: number, limit: number): Promise<void> {
    if (offset === 0) this.changes = changesOf(this.source.tables);
    const loading = this.source.page(this.search ?? this.typed, offset, limit);
    this.loading = loading;
    try {
      const page = await loading;
      if (loading !== this.loading) return;
      const { records, last } = Array.isArray(page) ? { records: page, last: page.length < limit } : page;
      this.records = [...this.records.slice(0, offset), ...records];
      this.complete = last;
      await this.updateComplete;
    } finally {
      if (loading === this.loading) this.loading = undefined;
      this.requestUpdate(); // the tables may have changed in the meantime
    }
  }

  protected override render(): TemplateResult {
    return html`
      ${this.search === undefined ? html`<div class="tools">${searchField(text('mob.Attr_Ricerca'), this.filter)}</div>` : nothing}
      <ion-content>
        ${this.fetchLatestFn
          ? html`<ion-refresher slot="fixed" @ionRefresh=${this.refresh}><ion-refresher-content></ion-refresher-content></ion-refresher>`
          : nothing}
        <div>${this.pages()}</div>
        ${this.complete && this.records.length === 0 ? this.none ?? empty(searchOutline, text('mob.G_NoData')) : nothing}
        <ion-infinite-scroll threshold="200%" ?disabled=${this.complete} @ionInfinite=${this.more}>
          <ion-infinite-scroll-content></ion-infinite-scroll-content>
        </ion-infinite-scroll>
      </ion-content>`;
  }

  private pages(): TemplateResult[] {
    const { records, row, group } = this;
    return Array.from({ length: Math.ceil(records.length / SHEET) }, (_, i) => html`
      <list-sheet .records=${records.slice(i * SHEET, (i + 1) * SHEET)} .previous=${records[i * SHEET - 1]} .row=${row} .group=${group}></list-sheet>`);
  }

  private readonly filter = (typed: string): void => {
    this.typed = typed;
    void attempt(() => this.begin());
  };

  /** A page that could not be loaded is asked for again at the next scroll. */
  private async more(event: CustomEvent & { target: HTMLIonInfiniteScrollElement }): Promise<void> {
    await this.loading?.catch(() => {}); // who asked for it is told
    if (!this.complete) await attempt(() => this.load(this.records.length, PAGE));
    await event.target.complete();
  }

  private async refresh(event: CustomEvent & { target: HTMLIonRefresherElement }): Promise<void> {
    await attempt(async () => {
      await this.fetchLatestFn!();
      await this.initialize();
    });
    await event.target.complete();
  }
}
