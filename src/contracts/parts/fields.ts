// The fields of the wizard. Each hands what the user has entered to a function, and then shows what has become of it.
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import type { Amount } from '#base/amount.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import type { Changed } from '#ui/pieces.ts';
import './amount-field.ts';
import type { AmountField } from './amount-field.ts';

interface Field<V> {
  readonly label: string;
  readonly value: V;
  /** Takes a new value. A field without this only shows its value. */
  readonly set?: ((value: V) => void) | undefined;
  readonly id?: string;
  /** "long" for a whole line. */
  readonly look?: string;
}

interface AmountOptions extends Field<Amount | null> {
  /** The amount is a discount or a share in percent. */
  readonly percent?: boolean;
}

export const amountField = ({ label, value, set, id, percent = false }: AmountOptions): TemplateResult => html`
  <amount-field id=${id ?? nothing} label=${label} unit=${percent ? '%' : '€'} ?percent=${percent} ?disabled=${!set} .amount=${live(value)}
    @ionChange=${({ target }: Changed<AmountField>) => {
      const { amount } = target;
      target.amount = value; // until it is accepted
      if (amount !== value) set!(amount);
    }}></amount-field>`;

interface DayOptions extends Field<number | null> {
  readonly min?: number;
  readonly max?: number;
  readonly clearable?: boolean;
}

export const dayField = ({ label, value, set, id, min, max, clearable = false }: DayOptions): TemplateResult => html`
  <date-field id=${id ?? nothing} label=${label} ?clearable=${clearable} ?disabled=${!set} .min=${min} .max=${max} .value=${live(value)}
    @ionChange=${({ target }: Changed<DateField>) => set!(target.value)}></date-field>`;

interface ChoiceOptions extends Field<string | number> {
  readonly options: Options;
  readonly clearable?: boolean;
}

export const choiceField = ({ label, value, set, id, look = '', options, clearable = false }: ChoiceOptions): TemplateResult => html`
  <select-field id=${id ?? nothing} class=${look} label=${label} ?clearable=${clearable} ?disabled=${!set} .options=${options} .value=${live(value)}
    @ionChange=${({ target }: Changed<SelectField>) => set!(target.value)}></select-field>`;

export const textField = ({ label, value, set, id, look = '' }: Field<string>): TemplateResult => html`
  <ion-input id=${id ?? nothing} class="field ${look}" label=${label} label-placement="stacked" ?readonly=${!set} .value=${live(value)}
    @ionInput=${({ target }: Changed<HTMLIonInputElement>) => set!(String(target.value))}></ion-input>`;

export const switchField = ({ label, value, set, id }: Field<boolean>): TemplateResult => html`
  <ion-toggle id=${id ?? nothing} justify="space-between" ?disabled=${!set} .checked=${live(value)}
    @ionChange=${({ target }: Changed<HTMLIonToggleElement>) => set!(target.checked)}>${label}</ion-toggle>`;
