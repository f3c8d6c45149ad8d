// The quotas that a customer gives back for new ones.
import type { Amount } from '#base/amount.ts';
import { groupedBy } from '#base/grouped.ts';
import type { QuotaRow } from '../contract.ts';

/** What is recognised for a quota. */
export const valueOf = ({ prezzo, prezzo_abbattuto }: QuotaRow): Amount => prezzo_abbattuto ?? prezzo;

/** The quotas by group: those of one traded-in contract and hotel, or else those of one owner and hotel. */
export const groupsOf = (quotas: readonly QuotaRow[], byContract: boolean): QuotaRow[][] =>
  [...groupedBy(quotas, (row) => `${(byContract ? row.num_contr_perm : row.proprietario) ?? ''}_${row.cod_hotel}`).values()];
