import { chevronDownOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { property, state } from 'lit/decorators.js';
import { classMap } from 'lit/directives/class-map.js';
import { text } from '#base/texts.ts';
import { icon, type Content } from '../pieces.ts';
import { Screen } from '../screen.ts';
import { View } from '../view.ts';

/**
 * A field that is not typed into but filled on something that opens: a keypad, a calendar, a list.
 * It tells with `ionInput` and `ionChange` what the user changes, like Ionic's fields, so that `bind` knows it; a value set from outside is no change.
 */
export abstract class PickedField<V> extends View {
  @property() label = '';
  @property({ attribute: false }) value!: V;
  @property({ type: Boolean }) disabled = false;
  /** In a row a field is no higher than a button, and its label is only heard. */
  @property({ type: Boolean }) bare = false;
  @state() private active = false;

  /** The value as the field shows it. */
  protected abstract content(): Content;
  /** Lets the user fill the field; ends when that is over. */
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

/** A field with a choice: what opens answers with the new value, or undefined when the user leaves it as it was. */
export abstract class ChoiceField<V> extends PickedField<V> {
  /** Lets the user empty the field. */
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

/** What is being chosen, and a button that clears it when there is something to clear. */
export const pickerHead = (label: string, clear: (() => void) | false | undefined): TemplateResult => html`
  <header class="panel-head">
    <h2>${label}</h2>
    ${clear ? html`<button type="button" class="btn" @click=${clear}>${text('mob.CD_Cancella')}</button>` : nothing}
  </header>`;

/** What opens to fill a field: next to it, on phones at the bottom edge. */
export abstract class Picker<P extends { anchor: Element }, R = void> extends Screen<P, R> {
  override readonly panel = true;
  override readonly low = true;

  override get anchor(): Element {
    return this.params.anchor;
  }
}
