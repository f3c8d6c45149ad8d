import type { PaymentTerms } from '#documents/configuration.ts';

type Choice = readonly [code: string, text: string];

const DEFAULT = '(Default)';

/** The payment terms to choose from. Those of the customer are among them, and are marked. */
export function paymentChoices(terms: readonly Pick<PaymentTerms, 'cdp' | 'ddp'>[], { cdp, ddp }: { readonly cdp?: string | null; readonly ddp?: string | null }): Choice[] {
  const choices = terms.map((one): Choice => [one.cdp, `${one.cdp} - ${one.ddp}${one.cdp === cdp ? ` ${DEFAULT}` : ''}`]);
  return !cdp || terms.some((one) => one.cdp === cdp) ? choices : [...choices, [cdp, `${cdp} - ${ddp ?? ''} ${DEFAULT}`]];
}
