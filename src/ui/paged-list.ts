import type { Signal } from '@preact/signals-core';
import { searchOutline } from 'ionicons/icons';
import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { attempt, reason } from './act.ts';
import { KeepPlace } from './keep-place.ts';
import './list-end.ts';
import './list-sheet.ts';
import { awaited } from './mask.ts';
import { empty, failed, waiting } from './pieces.ts';
import { refresher } from './refresher.ts';
import { allOf, pageOf, type ServerPage, type Source } from './source.ts';
import { View } from './view.ts';

const PAGE = 60;
/** The number of rows that are drawn together. On a slow phone more rows would take longer than a frame. */
const SHEET = 6;
/** The number of tiles in a sheet, which fills two, three or four columns evenly. */
const TILES = 12;

/** A state that is shown instead of records. While the first page loads, this happens only if it takes long. */
type Condition = 'waiting' | { readonly failure: string } | undefined;

/** A list that loads page by page. */
@customElement('paged-list')
export class PagedList<T extends object> extends View {
  /** The source of the records. A new source, for example for another search, starts a new list. */
  @property({ attribute: false }) source!: Source<T>;
  /** Draws a record. The row is updated when a shared value that it reads changes, but not when the state of the screen changes. */
  @property({ attribute: false }) row!: (record: T) => TemplateResult;
  /** The unique key of a record. */
  @property({ attribute: false }) key = (record: T): unknown => (record as { id?: unknown }).id;
  /** The keys of the ticked rows. With this each row has a box to tick. To tick all rows, see `allOf`. */
  @property({ attribute: false }) selection?: Signal<ReadonlySet<unknown>> | undefined;
  /** Shows tiles instead of rows: their class names, "tiles" or "tiles pictures". */
  @property() tiles = '';
  /** The title of the group that a record belongs to. The source must return the records of a group one after another. */
  @property({ attribute: false }) group?: (record: T) => string;
  /** Downloads new data when the user pulls the list down. */
  @property({ attribute: false }) fetchLatestFn?: () => Promise<unknown>;
  /** Is shown above the records, and scrolls with them. */
  @property({ attribute: false }) above?: TemplateResult | undefined;
  /** Is shown if there are no records. */
  @property({ attribute: false }) none?: TemplateResult | undefined;
  /** Whether nothing in the rows can be tapped. */
  @property({ type: Boolean }) still = false;
  @state() private records: readonly T[] = [];
  @state() private complete = false;
  @state() private condition: Condition;
  private changes = 0;
  private changesOfDetails = 0;
  /** What is being loaded: a page, or changed records. */
  private loading: Promise<unknown> | undefined;
  /** Ends the loading of a page that nobody waits for any more. */
  private waiting = new AbortController();
  private late?: ReturnType<typeof setTimeout>;
  private readonly place = new KeepPlace(this, 'list-sheet');
  private readonly appears = new IntersectionObserver(() => this.requestUpdate());

  override connectedCallback(): void {
    super.connectedCallback();
    this.appears.observe(this);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.appears.disconnect();
    this.waiting.abort();
  }

  /** Loads the shown records again. */
  override initialize(): Promise<void> {
    return this.records.length > 0 ? this.load(0, Math.max(PAGE, this.records.length)) : this.begin();
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    if (this.hasUpdated && changed.has('source')) return void this.begin();
    const isOld = changesOf(this.source.tables) !== this.changes;
    const hasOldDetails = changesOf(this.source.details?.tables ?? []) !== this.changesOfDetails;
    if (!(isOld || hasOldDetails) || this.loading || !this.checkVisibility()) return; // this is asked last, because the page would have to be laid out for it
    void attempt(() => (isOld ? this.initialize() : this.renew()));
  }

  /** Replaces the records whose details have changed. */
  private renew(): Promise<void> {
    const details = this.source.details!;
    this.changesOfDetails = changesOf(details.tables);
    return this.take(details.changed(this.records), (records) => {
      const changed = new Map(records.map((record) => [this.key(record), record]));
      this.records = this.records.map((record) => changed.get(this.key(record)) ?? record);
    });
  }

  /** Shows the first page of a new source. The old records stay until it is loaded, but not for long. */
  private readonly begin = async (): Promise<void> => {
    clearTimeout(this.late);
    this.late = setTimeout(() => this.clear('waiting'), 300);
    const { source, records } = this;
    try {
      await this.load(0, PAGE);
      if (source === this.source && records.length > 0) this.querySelector('.scroll')?.scrollTo(0, 0);
    } catch (error) {
      this.clear({ failure: reason(error) });
    }
  };

  /** Replaces the records by a state. */
  private clear(condition: Condition): void {
    clearTimeout(this.late);
    this.condition = condition;
    this.records = [];
    this.complete = true; // so that scrolling loads nothing
  }

  /** Loads a page and puts it after the first `offset` records. */
  private load(offset: number, limit: number): Promise<void> {
    if (offset === 0) {
      this.changes = changesOf(this.source.tables);
      this.changesOfDetails = changesOf(this.source.details?.tables ?? []);
    }
    this.waiting.abort();
    this.waiting = new AbortController();
    const page = pageOf(this.source, offset, limit, this.waiting.signal);
    return this.take(offset === 0 ? page.then(this.untick) : page, ({ records, last }) => {
      clearTimeout(this.late);
      this.records = [...this.records.slice(0, offset), ...records];
      this.complete = last;
      this.condition = undefined;
    });
  }

  /** Unticks what is no longer in the list. All of the source is only read for ticked rows that are not on its first page. */
  private readonly untick = async (page: ServerPage<T>): Promise<ServerPage<T>> => {
    const { selection, source, key } = this;
    const listed = new Set(page.records.map(key));
    const isListed = (ticked: unknown): boolean => listed.has(ticked);
    if (!selection || [...selection.value].every(isListed)) return page;
    if (!page.last) for (const record of await allOf(source)) listed.add(key(record));
    selection.value = new Set([...selection.value].filter(isListed));
    return page;
  };

  /** Shows records when they are loaded. If others were requested in the meantime, they are ignored. */
  private async take<R>(loading: Promise<R>, show: (loaded: R) => void): Promise<void> {
    this.loading = loading;
    try {
      const loaded = await awaited(loading);
      if (loading !== this.loading) return;
      show(loaded);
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
      <div class="scroll" tabindex=${this.still ? 0 : nothing} @scroll=${this.place.scrolled} @touchstart=${this.fetchLatestFn ? refresher(this.refresh) : nothing}>
        ${this.above ?? nothing}
        <div>${this.sheets()}</div>
        ${this.complete && this.records.length === 0 ? this.inPlaceOfRecords() : nothing}
        <list-end .more=${this.more} ?hidden=${this.complete}></list-end>
      </div>`;
  }

  private inPlaceOfRecords(): TemplateResult {
    if (this.condition === 'waiting') return waiting();
    if (!this.condition) return this.none ?? empty(searchOutline, text('mob.G_NoData'));
    return failed(this.condition.failure, this.begin);
  }

  private sheets(): TemplateResult[] {
    const { records, row, key, selection, group, tiles } = this;
    const size = tiles ? TILES : SHEET;
    return Array.from({ length: Math.ceil(records.length / size) }, (_, i) => html`
      <list-sheet class=${tiles} .inSight=${i === 0} .records=${records.slice(i * size, (i + 1) * size)} .previous=${records[i * size - 1]}
        .row=${row} .key=${key} .selection=${selection} .group=${group}></list-sheet>`);
  }

  /** Loads the next page. */
  private readonly more = async (): Promise<void> => {
    const { source } = this;
    await this.loading?.catch(() => {}); // its caller reports the failure
    if (!this.complete && source === this.source) await attempt(() => this.load(this.records.length, PAGE));
  };

  private readonly refresh = async (): Promise<void> => {
    await this.fetchLatestFn!();
    await this.initialize();
  };
}
