// Contracts for tests.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { PerHlvMatriceRow, PerHlvPagRow } from '../../schema/rows.ts';
import type { ContractData, QuotaRow } from '../contract.ts';
import type { Configuration } from './conditions.ts';

export const euros = (amount: number | string): Amount => rounded(big(amount));

type Quota = Partial<Omit<QuotaRow, 'prezzo' | 'p1' | 'imponib_immob' | 'prezzo_abbattuto'>>
  & { readonly p1?: number; readonly imponib_immob?: number; readonly prezzo_abbattuto?: number };

const quota = (tipo_riga: 'A' | 'V', cod_hotel: string) => (price: number, { p1 = 0, imponib_immob = price, prezzo_abbattuto, ...fields }: Quota = {}): QuotaRow => ({
  tipo_riga, cod_hotel, prezzo: euros(price), p1: euros(p1), imponib_immob: euros(imponib_immob),
  ...(prezzo_abbattuto === undefined ? {} : { prezzo_abbattuto: euros(prezzo_abbattuto) }), ...fields,
});

/** A quota that is bought, and one that is traded in. Its taxable amount is its price unless another one is given. */
export const bought = quota('A', 'H1');
export const traded = quota('V', 'H2');

export const sale = (righeAcq: readonly QuotaRow[], righeVen: readonly QuotaRow[] = [], fields: Partial<ContractData> = {}): ContractData =>
  ({ tipo_vendita: 'C', operazione: 'VEN', righeAcq, righeVen, ...fields });

/** A matrix for sales of the hotel H1, with or without a trade-in of H2. Everything is allowed unless told otherwise. */
export function allowing({ hotel = 10, delta = null, payment = 'S', kind = 'ST', codes = { R3: 5 } }: {
  hotel?: number; delta?: number | null; payment?: 'S' | 'N'; kind?: string; codes?: Record<string, number>;
} = {}): Configuration {
  const row = { prodotto: 'H1', cod_ope: 'VEN', sconto_vendita: euros(hotel), delta: delta === null ? null : delta as unknown as Amount, sco_ven_SN: payment, tipo_pag: kind };
  return {
    matrix: ['N', 'H2'].map((prod_permuta) => ({ ...row, prod_permuta }) as PerHlvMatriceRow),
    payments: Object.entries(codes).map(([cod_pag, sco_cli]) => ({ cod_pag, des_pag: cod_pag, sco_cli: euros(sco_cli), tot_mesi: 3 }) as PerHlvPagRow),
  };
}
