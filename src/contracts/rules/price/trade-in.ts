// The quotas that a customer gives back for new ones.
import type { Amount } from '#base/amount.ts';
import type { QuotaRow } from '../contract.ts';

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
