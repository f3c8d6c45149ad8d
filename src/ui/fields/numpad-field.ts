import type { TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { amount } from '../pieces.ts';
import { screen } from '../screen.ts';
import { isTablet, open } from '../stack.ts';
import { keypad } from './keypad.ts';
import { checkOra, pressed, type Tipo } from './numpad.ts';
import { PickedField, Picker } from './picked-field.ts';

declare global {
  interface Elements { numpad2: Numpad }
}

/** A field for a number, a time or a telephone number, filled on the app's own keypad. Its value is text, or a number that the form set. */
@customElement('numpad-field')
export class NumpadField extends PickedField<string | number> {
  override value: string | number = '';
  @property() unit = '';
  @property() tipo: Tipo = '';
  /** Told of each key, which it may answer by setting another value; at the end the key is "done". */
  @property({ attribute: false }) validateFn?: (field: NumpadField, value: string, key: string) => void;
  /** "done" comes each time the keypad closes, and not only with its OK. */
  @property({ type: Boolean }) validateOnNumpadHide = false;

  /** The value as the keys see it: 0 counts as nothing. */
  private get typed(): string {
    return String(this.value || '');
  }

  protected override content(): TemplateResult {
    return amount(String(this.value), this.unit);
  }

  protected override async pick(anchor: Element): Promise<void> {
    await open('numpad2', { anchor, field: this });
    if (this.validateOnNumpadHide) this.done(this.typed);
  }

  press(key: string): void {
    const text = pressed(this.typed, key, this.tipo);
    if (text === undefined) return;
    this.value = text;
    this.validateFn?.(this, text, key);
    this.tell('ionInput');
  }

  confirm(): void {
    if (this.tipo === 'TIME' && this.typed) this.value = checkOra(this.typed);
    if (!this.validateOnNumpadHide) this.done(this.tipo === 'TIME' ? this.typed : this.typed.replace(/\.$/, ''));
  }

  private done(text: string): void {
    this.validateFn?.(this, text, 'done');
    this.tell('ionChange');
  }
}

/** The keypad of a field. */
@screen('numpad2')
export class Numpad extends Picker<{ anchor: Element; field: NumpadField }> {
  protected override render(): TemplateResult {
    const { label, value, tipo, isConnected } = this.params.field;
    const covered = !isTablet() || !isConnected; // a number may also be typed for something that is no field
    return keypad(tipo, (key) => this.press(key), covered ? { label, text: String(value) } : undefined);
  }

  private press(key: string): void {
    if (key === 'ok') {
      this.params.field.confirm();
      this.close();
    } else {
      this.params.field.press(key);
      this.requestUpdate();
    }
  }
}
