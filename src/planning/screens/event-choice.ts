import { html, type TemplateResult } from 'lit';
import { dateText, dayOf } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { weekdayName } from '#activities/parts/period.ts';
import { pageHead } from '#ui/page-head.ts';
import { Screen, screen } from '#ui/screen.ts';
import '../parts/event-list.ts';
import { eventRow } from '../parts/event-row.ts';
import type { PlanningEventItem } from '../records.ts';
import { dayRows } from '../rules/days.ts';

declare global {
  interface Elements { eventChoice: EventChoice }
}

/** Lets the user choose one of today's events. */
@screen('eventChoice')
export class EventChoice extends Screen<readonly PlanningEventItem[], PlanningEventItem> {
  protected override render(): TemplateResult {
    const today = dayOf(Date.now());
    return html`
      ${pageHead(text('mob.Plan_SelezEvento'), { about: `${weekdayName(today)} ${dateText(today)}` })}
      <div class="scroll">
        <event-list .rows=${dayRows(this.params, today)} .row=${(event: PlanningEventItem) => eventRow(event, today, { open: () => this.close(event) })}></event-list>
      </div>`;
  }
}
