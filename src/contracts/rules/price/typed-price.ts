import { big, type Amount } from '#base/amount.ts';
import type { ContractData, QuotaRow } from '../contract.ts';

/** The price that a quota gets for a typed one, and which bound has changed it. The matrix can forbid prices above or below that of the catalogue. */
export function allowedPrice({ over_price, minus_price }: ContractData, { prezzo_originale }: QuotaRow, typed: Amount): [price: Amount, bound?: 'MAX' | 'MIN'] {
  const usual = prezzo_originale ?? typed;
  if (over_price === 'N' && big(typed).gt(big(usual))) return [usual, 'MAX'];
  if (minus_price === 'N' && big(typed).lt(big(usual))) return [usual, 'MIN'];
  return [typed];
}
