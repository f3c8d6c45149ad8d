import { customElement } from 'lit/decorators.js';
import { formatted } from '#base/amount.ts';
import { NumpadField } from '#ui/fields/numpad-field.ts';
import { typedAmount } from '../rules/money.ts';

/** A field for an amount. It shows "1.234,50" and is typed as "1234.5". */
@customElement('amount-field')
export class AmountField extends NumpadField {
  override validateOnNumpadHide = true;

  override get typed(): string {
    return super.typed.includes(',') ? String(Number(typedAmount(super.typed))) : super.typed;
  }

  protected override tell(change: 'ionInput' | 'ionChange'): void {
    if (change === 'ionChange') {
      const amount = typedAmount(String(this.value));
      this.value = amount === undefined ? '' : formatted(amount);
    }
    super.tell(change);
  }
}
