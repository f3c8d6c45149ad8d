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
