// What the back office has set up for contracts: which hotels sell, exchange and print what.
import type { Country, Province } from '#contacts/prospects/places.ts';
import type { PerHlvDocContrattiRow, PerHlvHotelRow, PerHlvOpeRow } from '../schema/rows.ts';
import { isMandate, type ContractData, type MatrixValues, type QuotaRow } from './contract.ts';
import type { Configuration } from './price/conditions.ts';

export interface Setup extends Configuration {
  readonly hotels: readonly PerHlvHotelRow[];
  readonly operations: readonly PerHlvOpeRow[];
  /** The codes of the documents that a hotel signs, by kind. */
  readonly documents: readonly PerHlvDocContrattiRow[];
  readonly countries: readonly Country[];
  readonly provinces: readonly Province[];
  /** Whether an address in a country has a province. */
  readonly hasProvince: (country: string | null | undefined) => boolean;
}

const copied = [
  'listino_vendita', 'rogitato_SN', 'cod_contratto', 'cod_doc_inf', 'cod_all_perm', 'cod_patto_riacq', 'over_price', 'minus_price', 'cod_doc_privacy',
  'cod_ord_bon', 'cod_sepa_alb', 'cod_sepa_immob', 'sco_max_cant', 'prom_commer', 'premio_age_operazione', 'sco_pag_SN', 'delta_min_promo',
] as const satisfies readonly (keyof MatrixValues)[];

/** What the matrix says about an operation in a hotel. Without such a row all values are empty. */
function idContHlv_getDatiMatrice({ matrix }: Configuration, hotel: string | null | undefined, operation: string | null | undefined): MatrixValues {
  const row = matrix.find(({ prodotto, cod_ope }) => prodotto === hotel && cod_ope === operation);
  return Object.fromEntries(copied.map((field) => [field, row?.[field] ?? null])) as unknown as MatrixValues;
}

type Placed = Pick<ContractData, 'tipo_vendita' | 'hotel' | 'hotel_perm' | 'operazione' | 'cod_contratto'>;

/**
 * The contract with what the matrix says about it: about the hotel that sells or, for a mandate, that of the quota that is sold again. The contracts of each
 * form are counted on their own, so that one with another form needs another number.
 */
export function withMatrixValues<C extends Placed>(contract: C, setup: Configuration): C & MatrixValues {
  const values = idContHlv_getDatiMatrice(setup, isMandate(contract) ? contract.hotel_perm : contract.hotel, contract.operazione);
  const isCounted = [undefined, values.cod_contratto].includes(contract.cod_contratto);
  return { ...contract, ...values, ...(!isCounted && { nr_doc_web: null }) };
}

/** Whether quotas must be traded in or, for a mandate, sold again. This is so unless the matrix rules it out. */
export function isPermutaRichiesta({ hotel, operazione }: ContractData, { matrix }: Configuration): boolean {
  const rows = matrix.filter(({ prodotto, cod_ope }) => prodotto === hotel && cod_ope === operazione);
  return rows.length === 0 || rows.some(({ prod_permuta }) => prod_permuta !== 'N');
}

type Codes = readonly (string | null | undefined)[];

const hotelsOf = (rows: readonly QuotaRow[]): Codes => rows.map(({ cod_hotel }) => cod_hotel);

/** The hotels whose quotas can be bought with this operation. They sign the same document as the quotas that are chosen, and accept those that are traded in. */
export function hotelsForSale(contract: ContractData, { matrix, hotels, documents }: Setup): readonly PerHlvHotelRow[] {
  const { righeAcq, righeVen, operazione, hotel_perm } = contract;
  const given = righeVen.length > 0 ? hotelsOf(righeVen) : [hotel_perm].filter(Boolean);
  const signing = righeAcq.length > 0 ? documents.filter((row) => documentOf(row, contract.tipo_doc) === contract.cod_doc).map(({ cod_prodotto }) => cod_prodotto) : [];
  const accepting = matrix.filter(({ cod_ope, prod_permuta }) => cod_ope === operazione && (given.length === 0 || given.includes(prod_permuta)))
    .map(({ prodotto }) => prodotto);
  return hotels.filter(({ cod }) => [signing, accepting].every((allowed: Codes) => allowed.length === 0 || allowed.includes(cod)));
}

/** The hotels whose quotas can be traded in or, for a mandate, sold again. */
export function hotelsForTrade(contract: ContractData, { matrix, hotels }: Setup): readonly PerHlvHotelRow[] {
  const { righeAcq, righeVen, operazione, hotel } = contract;
  const rows = matrix.filter(({ cod_ope }) => cod_ope === operazione);
  if (isMandate(contract)) return hotels.filter(({ cod }) => rows.some(({ prodotto }) => prodotto === cod));
  const accepting = (given: Codes): Codes => rows.filter(({ prod_permuta }) => given.includes(prod_permuta)).map(({ prodotto }) => prodotto);
  const selling = righeAcq.length > 0 ? hotelsOf(righeAcq) : righeVen.length > 0 ? accepting(hotelsOf(righeVen)) : hotel ? [hotel] : undefined;
  return hotels.filter(({ cod }) => !selling || rows.some(({ prodotto, prod_permuta }) => prod_permuta === cod && selling.includes(prodotto)));
}

/** Whether the quotas of a contract that are traded in or sold again can be. The company may have stopped this since they were chosen. */
export const areTradable = (contract: ContractData, setup: Setup): boolean =>
  contract.righeVen.every(({ cod_hotel }) => hotelsForTrade(contract, setup).some(({ cod }) => cod === cod_hotel));

/** The code of a hotel's document for a kind of contract: a new quota, or one that is sold again with or without a deed. */
export const documentOf = ({ doc_VN, doc_RN, doc_RR }: PerHlvDocContrattiRow, kind: string | null | undefined): string | null =>
  (kind === 'RR' ? doc_RR : kind === 'RN' ? doc_RN : kind === 'VN' ? doc_VN : null);
