import { html, type TemplateResult } from 'lit';
import { timeText } from '#base/dates.ts';
import { hold } from '#ui/hold.ts';
import type { PlanningEventItem } from '../records.ts';
import { isOrdinary } from '../rules/days.ts';
import type { HourGrid } from '../rules/hours.ts';
import { eventRow } from './event-row.ts';

interface Taps {
  open(event: PlanningEventItem): void;
  /** Is called when the user keeps a finger on a time of day, in minutes, or on an event there. */
  held(minutes: number, event?: PlanningEventItem): void;
}

/** The events of a day over its hours. All-day events are above them, and those without times below. */
export function hourGrid({ cells, blocks, allDay, untimed }: HourGrid, day: number, { open, held }: Taps): TemplateResult {
  const openOf = (event: PlanningEventItem) => (isOrdinary(event) ? () => open(event) : undefined);
  const timeAt = ({ clientY }: PointerEvent): number => {
    const all = [...document.querySelectorAll('.hours > time')];
    const index = all.findLastIndex((cell) => cell.getBoundingClientRect().top <= clientY);
    return cells[Math.max(index, 0)]!;
  };
  const edge = (event: PlanningEventItem): TemplateResult => eventRow(event, day, { open: openOf(event) });
  return html`
    ${allDay.map(edge)}
    <div class="sideways"><div class="hours" style="--columns: ${Math.max(...blocks.map(({ columns }) => columns), 1)}">
      ${cells.map((minutes) => html`<time @pointerdown=${(touch: PointerEvent) => hold(touch, () => held(minutes))}><span>${timeText(minutes)}</span></time>`)}
      ${blocks.map(({ event, from, length, column, span, columns }) => eventRow(event, day, {
        place: { '--from': `${from}`, '--for': `${length}`, '--left': `${column / columns}`, '--width': `${span / columns}` },
        open: openOf(event),
        held: (touch) => held(timeAt(touch), isOrdinary(event) ? event : undefined),
      }))}
    </div></div>
    ${untimed.map(edge)}`;
}
