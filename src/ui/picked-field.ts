import { html, type TemplateResult } from 'lit';
import { property, state } from 'lit/decorators.js';
import type { Content } from './pieces.ts';
import { View } from './view.ts';

/**
 * A field that is not typed into but filled on something that opens: a keypad, a calendar, a list.
 * It tells with `ionInput` and `ionChange` what the user changes, like Ionic's fields, so that `bind` knows it; a value set from outside is no change.
 */
export abstract class PickedField<V> extends View {
  @property() label = '';
  @property({ attribute: false }) value!: V;
  @property({ type: Boolean }) disabled = false;
  @state() private active = false;

  /** The value as the field shows it. */
  protected abstract content(): Content;
  /** Lets the user fill the field; ends when that is over. */
  protected abstract pick(): Promise<void>;

  protected tell(change: 'ionInput' | 'ionChange'): void {
    this.dispatchEvent(new Event(change));
  }

  protected override render(): TemplateResult {
    return html`
      <button type="button" class="field ${this.active ? 'active' : ''}" ?disabled=${this.disabled} @click=${this.edit}>
        <span class="label">${this.label}</span>${this.content()}
      </button>`;
  }

  private async edit(): Promise<void> {
    if (this.active) return;
    this.active = true;
    try {
      await this.pick();
    } finally {
      this.active = false;
    }
  }
}
