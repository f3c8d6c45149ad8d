import { chevronBackOutline, chevronForwardOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { dateText, dayOf, monthNames, weekdayNames } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { iconButton } from '../pieces.ts';
import { screen } from '../screen.ts';
import { open } from '../stack.ts';
import { ChoiceField, Picker, pickerHead } from './picked-field.ts';

declare global {
  interface Elements { datePicker: DatePicker }
}

interface DateChoice {
  anchor: Element;
  label: string;
  value: number | null;
  /** The first and the last day that can be chosen. */
  min?: number | undefined;
  max?: number | undefined;
  clearable?: boolean | undefined;
  today?: boolean | undefined;
}

/** A field for a day. The value is local midnight in milliseconds, or null when the field is empty. */
@customElement('date-field')
export class DateField extends ChoiceField<number | null> {
  override value: number | null = null;
  @property({ attribute: false }) min?: number;
  @property({ attribute: false }) max?: number;
  /** Whether the calendar has a button for today. */
  @property({ type: Boolean }) today = false;

  protected override text(): string {
    return this.value === null ? '' : dateText(this.value);
  }

  protected override choose(anchor: Element): Promise<number | null | undefined> {
    const { label, value, min, max, clearable, today } = this;
    return open('datePicker', { anchor, label, value, min, max, clearable, today });
  }
}

/** A calendar. It answers with the chosen day, or with null when the user clears it. */
@screen('datePicker')
export class DatePicker extends Picker<DateChoice, number | null> {
  /** A day in the month that is shown. */
  @state() private shown = new Date();

  private get first(): number {
    return dayOf(this.params.min ?? new Date(1900, 0).getTime());
  }

  private get last(): number {
    return dayOf(this.params.max ?? new Date(2100, 11, 31).getTime());
  }

  override initialize(): void {
    this.shown = new Date(Math.min(Math.max(this.params.value ?? Date.now(), this.first), this.last));
  }

  protected override render(): TemplateResult {
    const { label, value, clearable, today } = this.params;
    const now = dayOf(Date.now());
    return html`
      ${pickerHead(label, clearable && value !== null && (() => this.close(null)), today && now >= this.first && now <= this.last
        ? html`<button type="button" class="btn" @click=${() => this.close(now)}>${text('mob.Doc_Oggi')}</button>`
        : nothing)}
      ${this.months()}
      <div class="calendar">${weekdayNames().map((name) => html`<span>${name}</span>`)}${this.days()}</div>`;
  }

  /** Buttons for the months before and after. A distant month is chosen by its name and year. */
  private months(): TemplateResult {
    const [year, month] = [this.shown.getFullYear(), this.shown.getMonth()];
    const [first, last] = [new Date(this.first).getFullYear(), new Date(this.last).getFullYear()];
    const years = Array.from({ length: last - first + 1 }, (_, i) => first + i);
    const select = (label: string, entries: (string | number)[], chosen: number, choose: (index: number) => void): TemplateResult => html`
      <select aria-label=${label} @change=${(event: Event) => choose((event.target as HTMLSelectElement).selectedIndex)}>
        ${entries.map((entry, i) => html`<option .selected=${i === chosen}>${entry}</option>`)}
      </select>`;
    return html`
      <div class="months">
        ${iconButton(chevronBackOutline, text('mob.G_PreviousMonth'), () => this.show(year, month - 1))}
        ${select(text('mob.G_Month'), monthNames(), month, (i) => this.show(year, i))}
        ${select(text('mob.G_Year'), years, year - first, (i) => this.show(first + i, month))}
        ${iconButton(chevronForwardOutline, text('mob.G_NextMonth'), () => this.show(year, month + 1))}
      </div>`;
  }

  private show(year: number, month: number): void {
    this.shown = new Date(year, month);
  }

  private days(): TemplateResult[] {
    const [year, month] = [this.shown.getFullYear(), this.shown.getMonth()];
    const chosen = this.params.value === null ? undefined : dayOf(this.params.value);
    return Array.from({ length: new Date(year, month + 1, 0).getDate() }, (_, i) => {
      const date = new Date(year, month, i + 1);
      const day = date.getTime();
      return html`
        <button type="button" style=${i === 0 ? `grid-column: ${((date.getDay() + 6) % 7) + 1}` : nothing} ?disabled=${day < this.first || day > this.last}
          aria-pressed=${day === chosen} aria-current=${day === dayOf(Date.now()) ? 'date' : nothing} @click=${() => this.close(day)}>${i + 1}</button>`;
    });
  }
}
