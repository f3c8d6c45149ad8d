import type { Amount } from '#base/amount.ts';
import { percent } from '#base/discounts.ts';
import type { PaymentTerms } from '../configuration.ts';
import type { DocumentHeader } from '../header.ts';

/** Whether the user can choose from all payment terms, and not only from those for agents. "F" as the company's setting means that they are fixed. */
export const offersAllTerms = ({ mayChange, ABPAG }: { mayChange: boolean; ABPAG: string }): boolean => mayChange || ABPAG === 'N';

/** The discounts for a payment, by its code in the list of all terms. */
export function paymentDiscounts(terms: readonly PaymentTerms[], code: string | null): Pick<DocumentHeader, 'pag_sco1' | 'pag_sco2' | 'pag_sco3'> {
  const discounts = terms.find(({ cdp }) => cdp === code)?.psm?.split(';') ?? [];
  const [pag_sco1, pag_sco2, pag_sco3] = [0, 1, 2].map((i): Amount => percent(discounts[i])) as [Amount, Amount, Amount];
  return { pag_sco1, pag_sco2, pag_sco3 };
}

export type Payment = Pick<PaymentTerms, 'cdp' | 'ddp'>;

interface Choice {
  /** The payments of the company that the user may choose. */
  readonly offered: readonly Payment[];
  /** The customer's usual payment, and those that it has in the divisions of the company. */
  readonly usual: Payment | undefined;
  readonly others: readonly Payment[];
}

/** The payments to choose from. The usual one is marked, and those of the customer are there in any case. */
export function paymentChoices({ offered, usual, others }: Choice): Payment[] {
  const own = [...(usual ? [usual] : []), ...others];
  const added = own.filter(({ cdp }, i) => !offered.some((one) => one.cdp === cdp) && own.findIndex((one) => one.cdp === cdp) === i);
  return [...offered, ...added].map(({ cdp, ddp }) => ({ cdp, ddp: cdp === usual?.cdp ? `${ddp} (Default)` : ddp }));
}
