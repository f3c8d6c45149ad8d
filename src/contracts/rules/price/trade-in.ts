// The quotas that a customer gives back for new ones.
import { rounded, type Amount } from '#base/amount.ts';
import type { QuotaRow } from '../contract.ts';
import { sum } from './money.ts';

/** What is recognised for a quota. */
export const valueOf = ({ prezzo, prezzo_abbattuto }: QuotaRow): Amount => prezzo_abbattuto ?? prezzo;

/** Gives each quota the value of its group: those of one traded-in contract and hotel, or else those of one owner and hotel. */
export function withGroupValues(quotas: readonly QuotaRow[], byContract: boolean): QuotaRow[] {
  const groupOf = (row: QuotaRow): string => `${(byContract ? row.num_contr_perm : row.proprietario) ?? ''}_${row.cod_hotel}`;
  return quotas.map((row) => ({ ...row, valore_contr_perm: rounded(sum(quotas.filter((other) => groupOf(other) === groupOf(row)).map(valueOf))) }));
}
