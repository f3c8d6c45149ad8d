import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { dateText, dayOf } from '#base/dates.ts';
import { weekdayName } from '#activities/parts/period.ts';
import '#ui/list-sheet.ts';
import { View } from '#ui/view.ts';
import type { PlanningEventItem } from '../records.ts';
import type { DayRow, EventRow } from '../rules/days.ts';

/** Rows that are drawn together. */
const SHEET = 6;

const sheetsOf = (rows: readonly (DayRow | EventRow)[]): (readonly (DayRow | EventRow)[])[] =>
  Array.from({ length: Math.ceil(rows.length / SHEET) }, (_, i) => rows.slice(i * SHEET, (i + 1) * SHEET));

/** The events of a day or a month. A month begins with today, and earlier days are above it. */
@customElement('event-list')
export class EventList extends View {
  @property({ attribute: false }) rows: readonly (DayRow | EventRow)[] = [];
  /** Draws an event. */
  @property({ attribute: false }) row!: (event: PlanningEventItem, day: number) => TemplateResult;

  protected override render(): TemplateResult {
    const today = this.rows.findIndex(({ day }) => day >= dayOf(Date.now()));
    const sheet = (rows: readonly (DayRow | EventRow)[], i: number): TemplateResult =>
      html`<list-sheet .inSight=${i < 2} .records=${rows} .key=${({ key }: EventRow) => key} .row=${this.draw}></list-sheet>`;
    return html`
      ${sheetsOf(this.rows.slice(0, Math.max(today, 0))).map(sheet)}
      <div class="from-today"></div>
      ${sheetsOf(this.rows.slice(Math.max(today, 0))).map(sheet)}`;
  }

  protected override updated(changed?: PropertyValues<this>): void {
    super.updated();
    if (!changed?.has('rows') || changed.get('rows')?.[0]?.day === this.rows[0]?.day) return;
    const begin = (): void => this.querySelector('.from-today')?.scrollIntoView();
    begin();
    requestAnimationFrame(() => requestAnimationFrame(begin)); // the rows above it get their real height only when they come close to the screen
  }

  private readonly draw = ({ event, day }: DayRow | EventRow): TemplateResult => (event ? this.row(event, day) : html`
    <h3 class="section day" aria-current=${day === dayOf(Date.now()) ? 'date' : nothing}><strong>${dateText(day)} - ${weekdayName(day)}</strong></h3>`);
}
