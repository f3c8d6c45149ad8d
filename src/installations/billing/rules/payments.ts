import type { DocumentiRow } from '#database/rows.ts';
import type { PaymentTerms } from '#documents/configuration.ts';

type Choice = readonly [code: string, text: string];

const DEFAULT = '(Default)';

/** The payment terms to choose from. Those of the customer are among them, and are marked. So are those of the agreement, which a document has at first. */
export function paymentChoices(
  terms: readonly Pick<PaymentTerms, 'cdp' | 'ddp'>[], { cdp, ddp }: { readonly cdp?: string | null; readonly ddp?: string | null },
  agreement?: Pick<DocumentiRow, 'cod_pag' | 'des_pag'>,
): Choice[] {
  const own = [{ cdp, ddp }, { cdp: agreement?.cod_pag, ddp: agreement?.des_pag }];
  const all = [...terms, ...own].filter((one, i, all) => one.cdp && all.findIndex((other) => other.cdp === one.cdp) === i);
  return all.map((one): Choice => [one.cdp!, `${one.cdp} - ${one.ddp ?? ''}${one.cdp === cdp ? ` ${DEFAULT}` : ''}`]);
}
