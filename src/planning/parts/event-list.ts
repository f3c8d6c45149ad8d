import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { dateText, dayOf } from '#base/dates.ts';
import { weekdayName } from '#activities/parts/period.ts';
import { View } from '#ui/view.ts';
import '../planning.css';
import type { PlanningEventItem } from '../records.ts';
import type { DayRow, EventRow } from '../rules/days.ts';

type Rows = readonly (DayRow | EventRow)[];
type DrawEvent = (event: PlanningEventItem, day: number) => TemplateResult;

/** Some rows of the list. They are drawn when they come close to the screen, because a month can have thousands. */
@customElement('event-sheet')
export class EventSheet extends View {
  @property({ attribute: false }) rows: Rows = [];
  @property({ attribute: false }) row!: DrawEvent;
  @state() inSight = false;

  constructor() {
    super();
    this.addEventListener('contentvisibilityautostatechange', (event) => {
      if (!(event as ContentVisibilityAutoStateChangeEvent).skipped) this.inSight = true;
    });
  }

  protected override render(): unknown {
    return this.inSight ? this.rows.map(({ event, day }) => (event ? this.row(event, day) : heading(day))) : nothing;
  }
}

const heading = (day: number): TemplateResult => html`
  <h3 class="section day" aria-current=${day === dayOf(Date.now()) ? 'date' : nothing}><strong>${dateText(day)} - ${weekdayName(day)}</strong></h3>`;

/** The number of rows that are drawn together. */
const SHEET = 6;
/** The number of sheets on either side of today that are drawn at once. Those above it need their real height before the list is scrolled. */
const NEAR = 3;

const sheetsOf = (rows: Rows): Rows[] => Array.from({ length: Math.ceil(rows.length / SHEET) }, (_, i) => rows.slice(i * SHEET, (i + 1) * SHEET));

/** The events of a day or a month. A month begins with today, and earlier days are above it. */
@customElement('event-list')
export class EventList extends View {
  @property({ attribute: false }) rows: Rows = [];
  /** Draws an event. */
  @property({ attribute: false }) row!: DrawEvent;

  protected override render(): TemplateResult {
    const today = Math.max(this.rows.findIndex(({ day }) => day >= dayOf(Date.now())), 0);
    const [before, after] = [sheetsOf(this.rows.slice(0, today)), sheetsOf(this.rows.slice(today))];
    const sheet = (rows: Rows, distance: number): TemplateResult => html`<event-sheet .rows=${rows} .row=${this.row} .inSight=${distance < NEAR}></event-sheet>`;
    return html`${before.map((rows, i) => sheet(rows, before.length - i))}<div class="from-today"></div>${after.map(sheet)}`;
  }

  protected override updated(changed?: PropertyValues<this>): void {
    super.updated();
    if (!changed?.has('rows') || changed.get('rows')?.[0]?.day === this.rows[0]?.day) return;
    const begin = (): void => this.querySelector('.from-today')?.scrollIntoView();
    begin();
    requestAnimationFrame(() => requestAnimationFrame(begin)); // the rows above it get their real height only when they come close to the screen
  }
}
