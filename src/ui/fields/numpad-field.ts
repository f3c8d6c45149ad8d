import { html, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { big, formatted, rounded } from '#base/amount.ts';
import { amount, type Content } from '../pieces.ts';
import { screen } from '../screen.ts';
import { isTablet, open } from '../stack.ts';
import { keepInSight } from './in-sight.ts';
import { keypad } from './keypad.ts';
import { checkOra, pressed, shownText, type Tipo } from './numpad.ts';
import { PickedField, Picker } from './picked-field.ts';

declare global {
  interface Elements { numpad2: Numpad }
}

/** A field for a number, a time or a telephone number that is typed on the app's own keypad. The value is a text, or a number if the form has set one. */
@customElement('numpad-field')
export class NumpadField extends PickedField<string | number> {
  override value: string | number = '';
  @property() unit = '';
  /** With this a number that isn't being typed has so many decimals: 189 is shown as 189,00. */
  @property({ type: Number }) decimals?: number;
  @property() tipo: Tipo = '';
  /** Is called after each key, and may set another value. At the end the key is "done". */
  @property({ attribute: false }) validateFn?: (field: NumpadField, value: string, key: string) => void;
  /** With this, `validateFn` is called with "done" each time the keypad closes, not only after OK. */
  @property({ type: Boolean }) validateOnNumpadHide = false;
  /** An amount that depends on the typed number, shown above the keys: `.sum=${(typed) => amount(formatted(big(typed || 0).times(price)), '€')}`. */
  @property({ attribute: false }) sum?: (typed: string) => Content;
  /** What the user is typing. If the form is drawn again meanwhile, this stays. */
  private typing: string | number | undefined;

  /** The value as the keys see it: 0 counts as empty. */
  get typed(): string {
    return String(this.value || '');
  }

  /** The typed time in minutes, or null if the field is empty. */
  get minutes(): number | null {
    const [hours, minutes] = checkOra(this.typed).split(':').map(Number) as [number, number];
    return this.typed ? hours * 60 + minutes : null;
  }

  protected override content(): TemplateResult {
    const { value, decimals, active, tipo } = this;
    if (tipo === 'TEL') return html`<span class="chosen">${value}</span>`; // as other texts
    const shown = decimals === undefined || active ? shownText(String(value), tipo) : formatted(rounded(big(value), decimals), decimals);
    return amount(shown, this.unit, /[1-9]/.test(this.typed) ? 'filled' : '');
  }

  protected override async pick(anchor: Element): Promise<void> {
    await open('numpad2', { anchor, field: this });
    const isChanged = this.typing !== undefined;
    this.typing = undefined;
    if (this.validateOnNumpadHide) this.validateFn?.(this, this.typed, 'done');
    if (isChanged) this.tell('ionChange');
  }

  protected override willUpdate(): void {
    this.value = this.typing ?? this.value;
  }

  press(key: string): void {
    const text = pressed(this.typed, key, this.tipo);
    if (text === undefined) return;
    this.value = text;
    this.validateFn?.(this, text, key);
    this.typing = this.value;
    this.tell('ionInput');
  }

  confirm(): void {
    const time = this.tipo === 'TIME' && this.typed && checkOra(this.typed);
    if (time && time !== this.value) this.typing = this.value = time;
    if (!this.validateOnNumpadHide) this.validateFn?.(this, this.tipo === 'TIME' ? this.typed : this.typed.replace(/\.$/, ''), 'done');
  }
}

interface Asked extends Partial<Pick<NumpadField, 'value' | 'tipo' | 'validateFn' | 'sum'>> {
  /** The element that the number belongs to. It stays visible, and on tablets the keypad opens next to it. */
  anchor: Element;
  label: string;
}

/** Asks for a number without a field for it, and returns it as text. The result is undefined if the user changes nothing and closes the keypad without OK. */
export async function typeNumber({ anchor, ...given }: Asked): Promise<string | undefined> {
  const field = Object.assign(new NumpadField(), given);
  const before = field.typed;
  const confirmed = await open('numpad2', { anchor, field });
  return confirmed || field.typed !== before ? field.typed.replace(/\.$/, '') : undefined;
}

/** The keypad of a field. It answers with true after OK. */
@screen('numpad2')
export class Numpad extends Picker<{ anchor: Element; field: NumpadField }, true> {
  private release?: () => void;

  override get heading(): string {
    return this.params.field.label;
  }

  override initialize(): void {
    if (!isTablet()) this.release = keepInSight(this.anchor, this);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.release?.();
  }

  protected override render(): TemplateResult {
    const { label, value, typed, tipo, sum, isConnected } = this.params.field;
    const isNeeded = sum || !isTablet() || !isConnected; // otherwise the field is visible beside the keypad
    return keypad(tipo, (key) => this.press(key), isNeeded ? { label, text: shownText(String(value), tipo), sum: sum?.(typed) } : undefined);
  }

  private press(key: string): void {
    if (key === 'ok') {
      this.params.field.confirm();
      this.close(true);
    } else {
      this.params.field.press(key);
      this.requestUpdate();
    }
  }
}
