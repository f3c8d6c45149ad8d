// Changes of what a contract is about: its operation, its hotels and its quotas.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { Quota } from '../quotas/quotas.ts';
import { isBought, isDeeded, type ContractData, type QuotaRow } from './contract.ts';
import { firstYear } from './delivery.ts';
import { priceFor } from './price/quota-price.ts';
import { withoutPlan } from './price/without-plan.ts';
import { documentOf, hotelsForSale, hotelsForTrade, isPermutaRichiesta, withMatrixValues, type Setup } from './setup.ts';

const ZERO = rounded(big(0));

/** The contract with another operation. If this is not for one of its hotels, another hotel must be chosen. */
export function withOperation(contract: ContractData, operation: string, setup: Setup): ContractData {
  const chosen = setup.operations.find(({ cod_ope }) => cod_ope === operation);
  const next = { ...contract, operazione: operation || null, des_operazione: chosen?.descrizione ?? null, tipo_doc: chosen?.tipo_doc ?? null };
  const isTraded = hotelsForTrade(next, setup).some(({ cod }) => cod === next.hotel_perm);
  const traded = isTraded ? next : { ...next, hotel_perm: null, des_hotel_perm: null };
  const isSold = hotelsForSale(traded, setup).some(({ cod }) => cod === next.hotel);
  return withMatrixValues(isSold ? traded : { ...traded, hotel: null, des_hotel: null }, setup);
}

/** The contract with another hotel, of the quotas that are bought ("A") or of those that are traded in or sold again ("V"). */
export function withHotel(contract: ContractData, tipo_riga: QuotaRow['tipo_riga'], hotel: string, setup: Setup): ContractData {
  const name = setup.hotels.find(({ cod }) => cod === hotel)?.desc ?? null;
  if (!isBought({ tipo_riga })) return withMatrixValues({ ...contract, hotel_perm: hotel || null, des_hotel_perm: name }, setup);
  const next = withMatrixValues({ ...contract, hotel: hotel || null, des_hotel: name }, setup);
  return isPermutaRichiesta(next, setup) ? next : { ...next, hotel_perm: null, des_hotel_perm: null };
}

/**
 * The contract with one more quota, whose hotel is that of the contract from now on. The quota has the discount of the others of this hotel. The first one
 * that is bought decides which document is signed.
 */
export function withQuota(given: ContractData, tipo_riga: QuotaRow['tipo_riga'], quota: Quota, setup: Setup): ContractData {
  const contract = withHotel(given, tipo_riga, quota.cod_hotel ?? '', setup);
  const others = isBought({ tipo_riga }) ? contract.righeAcq : contract.righeVen;
  const prezzo = priceFor(contract, tipo_riga, quota);
  const row: QuotaRow = {
    ...quota, tipo_riga, qta: rounded(big(1)), prezzo, prezzo_originale: prezzo, imponib_immob: quota.imponib_immob ?? ZERO,
    p1: others.findLast(({ cod_hotel }) => cod_hotel === quota.cod_hotel)?.p1 ?? ZERO, p2: ZERO, p3: ZERO,
  };
  if (!isBought(row)) {
    const { suffisso_doc, imponib_ctr, dt_stipula } = quota;
    const traded = { ...row, risol_contr_perm: 'T', num_contr_perm: suffisso_doc, tot_contr_perm: imponib_ctr, data_contr_perm: dt_stipula };
    return withoutPlan({ ...contract, righeVen: [...others, traded] });
  }
  const codes = setup.documents.find(({ cod_prodotto }) => cod_prodotto === contract.hotel);
  const bought = { ...row, patto_riacq: 'N', anno_prima_consegna: firstYear(quota.data_inizio_per ?? 0, contract.dt_ord) };
  return withoutPlan({ ...contract, righeAcq: [...others, bought], cod_doc: contract.cod_doc || (codes ? documentOf(codes, contract.tipo_doc) : null) });
}

/** The contract without one of its quotas. Its hotel is that of the last one that is left. */
export function withoutQuota(contract: ContractData, row: QuotaRow, setup: Setup): ContractData {
  const rest = (rows: readonly QuotaRow[]): QuotaRow[] => rows.filter((other) => other !== row);
  const [righeAcq, righeVen] = [rest(contract.righeAcq), rest(contract.righeVen)];
  const next = withoutPlan({ ...contract, righeAcq, righeVen, cod_doc: righeAcq.length > 0 ? contract.cod_doc ?? null : null });
  const hotel = (isBought(row) ? righeAcq : righeVen).at(-1)?.cod_hotel;
  return hotel ? withHotel(next, row.tipo_riga, hotel, setup) : next;
}

/** The customer who can have a quota sold again: its owner if there is a deed, and otherwise its holder. */
export const ownerOf = ({ proprietario, intestatario }: QuotaRow, contract: ContractData): number | null =>
  (isDeeded(contract) ? proprietario : intestatario) ?? null;

/** The contract with another price for one of its quotas. */
export function withPrice(contract: ContractData, row: QuotaRow, prezzo: Amount): ContractData {
  const priced = (rows: readonly QuotaRow[]): QuotaRow[] => rows.map((other) => (other === row ? { ...row, prezzo } : other));
  return withoutPlan({ ...contract, righeAcq: priced(contract.righeAcq), righeVen: priced(contract.righeVen) });
}

/** The contract with another discount on the quotas of a hotel that are bought. */
export const withHotelDiscount = (contract: ContractData, hotel: string, p1: Amount): ContractData =>
  withoutPlan({ ...contract, righeAcq: contract.righeAcq.map((row) => (row.cod_hotel === hotel ? { ...row, p1 } : row)) });
