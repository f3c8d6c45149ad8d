import type { TemplateResult } from 'lit';
import { big, rounded, type Amount } from '#base/amount.ts';
import { text, type TextKey } from '#base/texts.ts';
import { amountField } from '../../parts/fields.ts';
import { percentText } from '../../rules/price/money.ts';
import { PERSONAL } from '../../rules/price/without-plan.ts';
import { draft } from '../draft.ts';

interface Discount {
  readonly label: TextKey;
  readonly now: Amount | null | undefined;
  /** The highest discount that is allowed. */
  readonly most: Amount;
  set(discount: Amount): void;
}

const NONE = rounded(big(0));

/** A field for a discount in percent. A payment plan that the user has made fixes all discounts. */
export function discountField({ label, now, most, set }: Discount): TemplateResult {
  const isAllowed = big(most).gt(0);
  return amountField({
    label: `${text(label)} (${isAllowed ? `MAX: ${percentText(most)} %` : text('mob.Cohv_ScontoNonApplicabile')})`, percent: true, value: now ?? NONE,
    set: isAllowed && draft.value.cod_pag !== PERSONAL ? (typed) => set(big(typed).gt(big(most)) ? most : typed ?? NONE) : undefined,
  });
}
