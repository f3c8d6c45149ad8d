import { html, svg, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { timeText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { screen } from '../screen.ts';
import { open } from '../stack.ts';
import { ChoiceField, Picker, pickerHead } from './picked-field.ts';

declare global {
  interface Elements { timePicker: TimePicker }
}

interface TimeChoice { anchor: Element; label: string; value: number | null; clearable?: boolean | undefined }

/** A field for a time of day. The value is in minutes since midnight, or null when the field is empty. */
@customElement('time-field')
export class TimeField extends ChoiceField<number | null> {
  override value: number | null = null;

  protected override text(): string {
    return this.value === null ? '' : timeText(this.value);
  }

  protected override choose(anchor: Element): Promise<number | null | undefined> {
    const { label, value, clearable } = this;
    return open('timePicker', { anchor, label, value, clearable });
  }
}

/** The faces of the clock: the number of steps, and the steps that have a label. */
const faces = {
  hours: { steps: 24, labels: Array.from({ length: 24 }, (_, i) => [i, String(i || 24)] as const) },
  minutes: { steps: 60, labels: Array.from({ length: 12 }, (_, i) => [i * 5, String(i * 5).padStart(2, '0')] as const) },
};

const LABELS = 125; // their distance from the centre

/** A clock face for 24 hours, followed by one for 60 minutes. It answers with the time, or with null when the user clears it. */
@screen('timePicker')
export class TimePicker extends Picker<TimeChoice, number | null> {
  @state() private face: keyof typeof faces = 'hours';
  @state() private hours = 0;
  @state() private minutes = 0;

  override initialize(): void {
    const time = this.params.value ?? new Date().getHours() * 60;
    this.hours = Math.floor(time / 60) % 24;
    this.minutes = time % 60;
  }

  protected override render(): TemplateResult {
    const { label, value, clearable } = this.params;
    const part = (face: keyof typeof faces): TemplateResult =>
      html`<button type="button" aria-pressed=${this.face === face} @click=${() => { this.face = face; }}>${String(this[face]).padStart(2, '0')}</button>`;
    return html`
      ${pickerHead(label, clearable && value !== null && (() => this.close(null)))}
      <div class="time">${part('hours')}:${part('minutes')}</div>
      ${this.dial()}
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${() => this.close()}>${text('mob.Doc_Annulla')}</button>
        <button type="button" class="btn main" @click=${() => this.close(this.hours * 60 + this.minutes)}>${text('mob.Doc_Conferma')}</button>
      </footer>`;
  }

  private dial(): TemplateResult {
    const { steps, labels } = faces[this.face];
    const value = this[this.face];
    return html`
      <svg class="dial" viewBox="-150 -150 300 300" @pointerdown=${this.turn} @pointermove=${this.turn} @pointerup=${this.released}>
        <circle r="148"></circle>
        <g class="hand" style="transform: rotate(${(value * 360) / steps}deg)"><line y2=${-LABELS}></line><circle cy=${-LABELS} r="21"></circle></g>
        ${labels.map(([at, label]) => {
          const angle = (at * 2 * Math.PI) / steps;
          return svg`<text class=${at === value ? 'chosen' : ''} x=${Math.sin(angle) * LABELS} y=${-Math.cos(angle) * LABELS}>${label}</text>`;
        })}
      </svg>`;
  }

  /** Moves the hand to the step under the finger. */
  private turn(event: PointerEvent): void {
    if (event.buttons === 0) return;
    const dial = event.currentTarget as Element;
    if (event.type === 'pointerdown') dial.setPointerCapture(event.pointerId);
    const { left, top, width, height } = dial.getBoundingClientRect();
    const { steps } = faces[this.face];
    const turns = Math.atan2(event.clientX - left - width / 2, top + height / 2 - event.clientY) / (2 * Math.PI);
    this[this.face] = (Math.round(turns * steps) + steps) % steps;
  }

  private released(): void {
    if (this.face === 'hours') setTimeout(() => { this.face = 'minutes'; }, 200); // so that the user can see the chosen hour
  }
}
