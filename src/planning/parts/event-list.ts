import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { dateText } from '#base/dates.ts';
import { today } from '#base/today.ts';
import { weekdayName } from '#activities/parts/period.ts';
import { KeepPlace } from '#ui/keep-place.ts';
import { View } from '#ui/view.ts';
import '../planning.css';
import type { PlanningEventItem } from '../records.ts';
import type { DayRow, EventRow } from '../rules/days.ts';

type Rows = readonly (DayRow | EventRow)[];
type DrawEvent = (event: PlanningEventItem, day: number) => TemplateResult;

const drawn = (rows: Rows, row: DrawEvent): TemplateResult[] => rows.map(({ event, day }) => (event ? row(event, day) : heading(day)));

const heading = (day: number): TemplateResult => html`
  <h3 class="section day" aria-current=${day === today.value ? 'date' : nothing}><strong>${dateText(day)} - ${weekdayName(day)}</strong></h3>`;

/** Whether the browser tells which elements come close to the screen. Otherwise all rows are drawn at once. */
const isTold = CSS.supports('content-visibility', 'auto');

/** Some rows of the list, which are drawn when they come close to the screen. */
@customElement('event-sheet')
export class EventSheet extends View {
  @property({ attribute: false }) rows: Rows = [];
  @property({ attribute: false }) row!: DrawEvent;
  /** The number of the part of the list that it belongs to. */
  index = 0;
  @state() private inSight = !isTold;

  constructor() {
    super();
    this.addEventListener('contentvisibilityautostatechange', (event) => {
      if (!(event as ContentVisibilityAutoStateChangeEvent).skipped) this.inSight = true;
    });
  }

  protected override render(): unknown {
    return this.inSight ? drawn(this.rows, this.row) : nothing;
  }
}

/** The number of rows on either side of today that are drawn at once. Those above it need their real height before the list is scrolled. */
const AT_ONCE = 12;
/** The number of rows in a sheet, and in a part of the list. A part has sheets only when the user comes close, because a month can have thousands of events. */
const [SHEET, PART] = [6, 60];

const split = (rows: Rows, size: number): Rows[] => Array.from({ length: Math.ceil(rows.length / size) }, (_, i) => rows.slice(i * size, (i + 1) * size));

/** The events of a day or a month. A month begins with today, and earlier days are above it. */
@customElement('event-list')
export class EventList extends View {
  @property({ attribute: false }) rows: Rows = [];
  /** Draws an event. */
  @property({ attribute: false }) row!: DrawEvent;
  /** The parts that have sheets. Those before today have negative numbers. */
  @state() private near: ReadonlySet<number> = new Set([-1, 0]);

  constructor() {
    super();
    new KeepPlace(this, ':scope > *');
    this.addEventListener('contentvisibilityautostatechange', (event) => {
      const { skipped, target } = event as ContentVisibilityAutoStateChangeEvent;
      const { index } = target as EventSheet;
      const missing = skipped ? [] : [index - 1, index, index + 1].filter((each) => !this.near.has(each));
      if (missing.length > 0) this.near = new Set([...this.near, ...missing]);
    }, true); // in WebKit the event doesn't bubble
  }

  protected override render(): unknown {
    const { rows, row } = this;
    const present = Math.max(rows.findIndex(({ day }) => day >= today.value), 0);
    const [begin, end] = [Math.max(present - AT_ONCE, 0), present + AT_ONCE];
    const [before, after] = [split(rows.slice(0, begin), PART), split(rows.slice(end), PART)];
    return html`
      ${before.map((rows, i) => this.sheets(rows, i - before.length))}${drawn(rows.slice(begin, present), row)}
      <div class="from-today"></div>
      ${drawn(rows.slice(present, end), row)}${after.map((rows, i) => this.sheets(rows, i))}`;
  }

  private sheets(rows: Rows, index: number): TemplateResult[] {
    const sheet = (rows: Rows, shown: Rows): TemplateResult =>
      html`<event-sheet style="--rows: ${rows.length}" .index=${index} .rows=${shown} .row=${this.row}></event-sheet>`;
    return !isTold || this.near.has(index) ? split(rows, SHEET).map((rows) => sheet(rows, rows)) : [sheet(rows, [])];
  }

  protected override firstUpdated(): void {
    const begin = (): void => this.querySelector('.from-today')?.scrollIntoView();
    begin();
    requestAnimationFrame(() => requestAnimationFrame(begin)); // the rows above it get their real height only when they come close to the screen
  }
}
