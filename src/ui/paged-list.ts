import type { Signal } from '@preact/signals-core';
import { alertCircleOutline, searchOutline } from 'ionicons/icons';
import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { attempt, reason } from './act.ts';
import './list-sheet.ts';
import { empty } from './pieces.ts';
import { pageOf, type Source } from './source.ts';
import { View } from './view.ts';

const PAGE = 60;
/** Rows that are drawn together, and laid out only when they come close to the screen. More would take longer than a frame of a slow phone. */
const SHEET = 6;
/** So many tiles fill two, three or four columns. */
const TILES = 12;

/** What the list is doing that the user should see; a first page that comes quickly is not announced. */
type Condition = 'waiting' | { readonly failure: string } | undefined;

/** A list that loads page by page. */
@customElement('paged-list')
export class PagedList<T extends object> extends View {
  /** Another source, for another search, begins a new list. */
  @property({ attribute: false }) source!: Source<T>;
  /** Draws a record. It follows the shared values that it reads, not the state of the screen that gives it. */
  @property({ attribute: false }) row!: (record: T) => TemplateResult;
  /** What tells the records from one another. */
  @property({ attribute: false }) key = (record: T): unknown => (record as { id?: unknown }).id;
  /** With it each row has a box to tick: the keys of those that are ticked. To tick all, see `allOf`. */
  @property({ attribute: false }) selection?: Signal<ReadonlySet<unknown>> | undefined;
  /** Shows tiles instead of rows: their class names, "tiles" or "tiles pictures". */
  @property() tiles = '';
  /** The title above a record's group; the source puts the records of a group together. */
  @property({ attribute: false }) group?: (record: T) => string;
  /** Fetches what is new when the list is pulled down. */
  @property({ attribute: false }) fetchLatestFn?: () => Promise<unknown>;
  /** What stands above the records and scrolls away with them. */
  @property({ attribute: false }) above?: TemplateResult | undefined;
  /** What stands in the place of a list without records. */
  @property({ attribute: false }) none?: TemplateResult | undefined;
  @state() private records: readonly T[] = [];
  @state() private complete = false;
  @state() private condition: Condition;
  private changes = 0;
  /** The load under way. */
  private loading: Promise<unknown> | undefined;
  private late?: ReturnType<typeof setTimeout>;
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
    return this.records.length > 0 ? this.load(0, Math.max(PAGE, this.records.length)) : this.begin();
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    if (this.hasUpdated && changed.has('source')) void this.begin();
    else if (!this.loading && changesOf(this.source.tables) !== this.changes && this.checkVisibility()) void attempt(() => this.initialize());
  }

  /** Shows the first page of something else. What is there now stays until then, but not for long. */
  private readonly begin = async (): Promise<void> => {
    clearTimeout(this.late);
    this.late = setTimeout(() => this.clear('waiting'), 300);
    const { source } = this;
    try {
      await this.load(0, PAGE);
      if (source === this.source) await this.querySelector('ion-content')?.scrollToTop();
    } catch (error) {
      this.clear({ failure: reason(error) });
    }
  };

  /** Shows no records but how things stand. */
  private clear(condition: Condition): void {
    clearTimeout(this.late);
    this.condition = condition;
    this.records = [];
    this.complete = true; // by scrolling nothing is asked for
  }

  /** Puts a page behind the first `offset` records. A load that began later, for another source, overtakes it. */
  private async load(offset: number, limit: number): Promise<void> {
    if (offset === 0) this.changes = changesOf(this.source.tables);
    const loading = pageOf(this.source, offset, limit);
    this.loading = loading;
    try {
      const { records, last } = await loading;
      if (loading !== this.loading) return;
      clearTimeout(this.late);
      this.records = [...this.records.slice(0, offset), ...records];
      this.complete = last;
      this.condition = undefined;
      await this.updateComplete;
    } catch (error) {
      if (loading === this.loading) throw error;
    } finally {
      if (loading === this.loading) this.loading = undefined;
      this.requestUpdate(); // the tables may have changed in the meantime
    }
  }

  protected override render(): TemplateResult {
    return html`
      <ion-content>
        ${this.fetchLatestFn
          ? html`<ion-refresher slot="fixed" @ionRefresh=${this.refresh}><ion-refresher-content></ion-refresher-content></ion-refresher>`
          : nothing}
        ${this.above ?? nothing}
        <div>${this.sheets()}</div>
        ${this.complete && this.records.length === 0 ? this.inPlaceOfRecords() : nothing}
        <ion-infinite-scroll threshold="200%" ?disabled=${this.complete} @ionInfinite=${this.more}>
          <ion-infinite-scroll-content></ion-infinite-scroll-content>
        </ion-infinite-scroll>
      </ion-content>`;
  }

  private inPlaceOfRecords(): TemplateResult {
    if (this.condition === 'waiting') return html`<div class="empty" role="status"><ion-spinner color="primary"></ion-spinner>${text('mob.Load_Loading')}</div>`;
    if (!this.condition) return this.none ?? empty(searchOutline, text('mob.G_NoData'));
    return empty(alertCircleOutline, this.condition.failure, '', html`
      <button type="button" class="btn" @click=${this.begin}>${text('mob.G_Riprova')}</button>`);
  }

  private sheets(): TemplateResult[] {
    const { records, row, key, selection, group, tiles } = this;
    const size = tiles ? TILES : SHEET;
    return Array.from({ length: Math.ceil(records.length / size) }, (_, i) => html`
      <list-sheet class=${tiles} .inSight=${i < 2} .records=${records.slice(i * size, (i + 1) * size)} .previous=${records[i * size - 1]}
        .row=${row} .key=${key} .selection=${selection} .group=${group}></list-sheet>`);
  }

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
