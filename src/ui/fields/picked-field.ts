import { chevronDownOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { property, state } from 'lit/decorators.js';
import { classMap } from 'lit/directives/class-map.js';
import { text } from '#base/texts.ts';
import { icon, type Content } from '../pieces.ts';
import { Screen } from '../screen.ts';
import { View } from '../view.ts';

/**
 * A field that is filled with a panel: a keypad, a calendar or a list.
 * It reports changes by the user with `ionInput` and `ionChange`, like Ionic's fields, so that `bind` works. A value that is set from outside is not reported.
 */
export abstract class PickedField<V> extends View {
  @property() label = '';
  @property({ attribute: false }) value!: V;
  @property({ type: Boolean }) disabled = false;
  /** In a row: the field is as high as a button, and its label is only for screen readers. */
  @property({ type: Boolean }) bare = false;
  @state() protected active = false;

  /** The value as the field shows it. */
  protected abstract content(): Content;
  /** Lets the user fill the field, and ends when the panel is closed. */
  protected abstract pick(button: Element): Promise<void>;

  protected tell(change: 'ionInput' | 'ionChange'): void {
    this.dispatchEvent(new Event(change));
  }

  protected override render(): TemplateResult {
    return html`
      <button type="button" class=${classMap({ field: true, active: this.active, bare: this.bare })} ?disabled=${this.disabled} @click=${this.edit}>
        <span class="label">${this.label}</span>${this.content()}
      </button>`;
  }

  private async edit(event: Event): Promise<void> {
    if (this.active) return;
    this.active = true;
    try {
      await this.pick(event.currentTarget as Element);
    } finally {
      this.active = false;
    }
  }
}

/** A field whose panel answers with the new value, or with undefined if the user changes nothing. */
export abstract class ChoiceField<V> extends PickedField<V> {
  /** Whether the user can empty the field. */
  @property({ type: Boolean }) clearable = false;

  protected abstract text(): string;
  protected abstract choose(button: Element): Promise<V | undefined>;

  protected override content(): TemplateResult {
    return html`<span class="chosen">${this.text()}${icon(chevronDownOutline)}</span>`;
  }

  protected override async pick(button: Element): Promise<void> {
    const value = await this.choose(button);
    if (value === undefined || value === this.value) return;
    this.value = value;
    this.tell('ionChange');
  }
}

/** The head of a panel: the name of the field, and a button that clears it if it is not empty. There can be other buttons before it. */
export const pickerHead = (label: string, clear: (() => void) | false | undefined, others: Content = nothing): TemplateResult => html`
  <header class="panel-head">
    <h2>${label}</h2>${others}
    ${clear ? html`<button type="button" class="btn" @click=${clear}>${text('mob.CD_Cancella')}</button>` : nothing}
  </header>`;

/** A panel that fills a field. It opens next to the field, or on phones at the bottom edge. */
export abstract class Picker<P extends { anchor: Element }, R = void> extends Screen<P, R> {
  override readonly panel = true;
  override readonly low = true;

  override get anchor(): Element {
    return this.params.anchor;
  }
}
