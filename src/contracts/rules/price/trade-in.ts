// The quotas that a customer gives back for new ones.
import { rounded, type Amount } from '#base/amount.ts';
import type { QuotaRow } from '../contract.ts';
import { sum } from './money.ts';

/** What is recognised for a quota. */
export const valueOf = ({ prezzo, prezzo_abbattuto }: QuotaRow): Amount => prezzo_abbattuto ?? prezzo;

/** The quotas by group: those of one traded-in contract and hotel, or else those of one owner and hotel. */
export function groupsOf(quotas: readonly QuotaRow[], byContract: boolean): QuotaRow[][] {
  const groups = new Map<string, QuotaRow[]>();
  for (const row of quotas) {
    const key = `${(byContract ? row.num_contr_perm : row.proprietario) ?? ''}_${row.cod_hotel}`;
    groups.set(key, [...groups.get(key) ?? [], row]);
  }
  return [...groups.values()];
}

/** Gives each quota the value of its group. */
export function withGroupValues(quotas: readonly QuotaRow[], byContract: boolean): QuotaRow[] {
  const groups = groupsOf(quotas, byContract);
  return quotas.map((row) => ({ ...row, valore_contr_perm: rounded(sum(groups.find((group) => group.includes(row))!.map(valueOf))) }));
}
