import { html, type TemplateResult } from 'lit';
import { monthNames } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { period } from '#activities/parts/period.ts';

/** The month of a day, and its year. Both can be chosen. In a shorter month the day is its last one at the latest. */
export function monthPeriod(day: number, show: (day: number) => void): TemplateResult {
  const [year, month, thisYear] = [new Date(day).getFullYear(), new Date(day).getMonth(), new Date().getFullYear()];
  const first = Math.min(thisYear - 10, year);
  const years = Array.from({ length: Math.max(thisYear + 10, year + 1) - first }, (_, i) => first + i);
  const move = (year: number, month: number): void =>
    show(new Date(year, month, Math.min(new Date(day).getDate(), new Date(year, month + 1, 0).getDate())).getTime());
  const select = (label: string, options: readonly TemplateResult[], choose: (index: number) => void): TemplateResult => html`
    <select aria-label=${label} @change=${(event: Event) => choose((event.target as HTMLSelectElement).selectedIndex)}>${options}</select>`;
  const option = (entry: string | number, isChosen: boolean): TemplateResult => html`<option .selected=${isChosen}>${entry}</option>`;
  const shown = html`
    <span>
      ${select(text('mob.G_Month'), monthNames().map((name, i) => option(name, i === month)), (i) => move(year, i))}
      ${select(text('mob.G_Year'), years.map((each) => option(each, each === year)), (i) => move(first + i, month))}
    </span>`;
  return period(shown, [text('mob.G_PreviousMonth'), text('mob.G_NextMonth')], (by) => move(year, month + by));
}
