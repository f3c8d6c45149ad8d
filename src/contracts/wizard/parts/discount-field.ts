import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { big, rounded, type Amount } from '#base/amount.ts';
import { text, type TextKey } from '#base/texts.ts';
import '../../parts/amount-field.ts';
import type { AmountField } from '../../parts/amount-field.ts';
import { percentText } from '../../rules/price/money.ts';
import { PERSONAL } from '../../rules/price/personal.ts';
import { draft } from '../draft.ts';

interface Discount {
  readonly label: TextKey;
  readonly now: Amount | null | undefined;
  /** The highest discount that is allowed. */
  readonly most: Amount;
  set(discount: Amount): void;
}

/** A field for a discount in percent. A payment plan that the user has made fixes all discounts. */
export function discountField({ label, now, most, set }: Discount): TemplateResult {
  const shown = now ?? rounded(big(0));
  const isAllowed = big(most).gt(0);
  const take = ({ target }: Event & { target: AmountField }): void => {
    const typed = target.amount ?? rounded(big(0));
    if (!big(typed).eq(big(shown))) set(big(typed).gt(big(most)) ? most : typed);
  };
  return html`
    <amount-field percent label="${text(label)} (${isAllowed ? `MAX: ${percentText(most)} %` : text('mob.Cohv_ScontoNonApplicabile')})" unit="%"
      ?disabled=${!isAllowed || draft.value.cod_pag === PERSONAL} .amount=${live(shown)} @ionChange=${take}></amount-field>`;
}
