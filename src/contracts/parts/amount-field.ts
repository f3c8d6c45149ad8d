import { customElement, property } from 'lit/decorators.js';
import { big, formatted, type Amount } from '#base/amount.ts';
import { NumpadField } from '#ui/fields/numpad-field.ts';
import { percentText, typedAmount } from '../rules/price/money.ts';

/** A field for an amount. It shows "1.234,50" and is typed as "1234.5". */
@customElement('amount-field')
export class AmountField extends NumpadField {
  /** The amount is a discount in percent. */
  @property({ type: Boolean }) percent = false;

  /** The amount in the field, or null if it is empty. */
  get amount(): Amount | null {
    return typedAmount(String(this.value)) ?? null;
  }

  set amount(amount: Amount | null) {
    this.value = amount === null ? '' : (this.percent ? percentText : formatted)(amount);
  }

  override get typed(): string {
    return super.typed.includes(',') ? big(this.amount).toString() : super.typed;
  }

  protected override tell(change: 'ionInput' | 'ionChange'): void {
    const { amount } = this;
    if (change === 'ionChange') this.amount = amount;
    super.tell(change);
  }
}
