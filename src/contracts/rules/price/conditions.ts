// What the matrix and the payment codes allow for a sale.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { PerHlvMatriceRow, PerHlvPagRow } from '../../schema/rows.ts';
import type { ContractData, QuotaRow } from '../contract.ts';
import { PERSONAL } from './without-plan.ts';

/** The configuration that a contract is priced with. */
export interface Configuration {
  readonly matrix: readonly PerHlvMatriceRow[];
  /** In the order in which the user sees them. */
  readonly payments: readonly PerHlvPagRow[];
}

export interface Conditions {
  /** The highest discount for the payment. It is 0 if there is none. */
  readonly paymentDiscount: Amount;
  readonly siteDiscount: Amount;
  readonly hotelDiscount: (hotel: string | null | undefined) => Amount;
  /** Whether a plan that is paid soon can have a discount. */
  readonly allowsPaymentDiscount: boolean;
  /** The part of the taxable sale up to which a trade-in is recognised. Without one all of it is. */
  readonly tradeInLimit: Amount | null;
  /** Whether the payments must end before the quotas do. */
  readonly endsWithQuotas: boolean;
  /** The payment codes that the user can choose. */
  readonly payments: readonly PerHlvPagRow[];
}

const NONE = rounded(big(0));

export function conditionsOf(contract: ContractData, { matrix, payments }: Configuration): Conditions {
  const { righeAcq, righeVen, operazione, cod_pag, p_sco1, CANTHV, sco_max_cant } = contract;
  const hotels = (rows: readonly QuotaRow[]): (string | null | undefined)[] => rows.map(({ cod_hotel }) => cod_hotel);
  const rows = matrix.filter(({ cod_ope, prodotto, prod_permuta }) => cod_ope === operazione && hotels(righeAcq).includes(prodotto)
    && (righeVen.length === 0 || hotels(righeVen).includes(prod_permuta)));
  const allowsPaymentDiscount = rows.some(({ sco_ven_SN }) => sco_ven_SN === 'S') && !rows.some(({ sco_ven_SN }) => sco_ven_SN === 'N');
  const endsWithQuotas = rows.some(({ tipo_pag }) => tipo_pag === 'VL');
  const months = endsWithQuotas ? monthsLeft(righeAcq, { 12: 25 }) : Infinity;
  const offered = payments.filter(({ tot_mesi }) => (tot_mesi ?? 0) <= months);
  const ofPayment = cod_pag === PERSONAL ? p_sco1 : offered.find((payment) => payment.cod_pag === cod_pag)?.sco_cli;
  return {
    paymentDiscount: (allowsPaymentDiscount && ofPayment) || NONE,
    siteDiscount: (CANTHV && sco_max_cant) || NONE,
    hotelDiscount: (hotel) => smallest(rows.filter(({ prodotto }) => prodotto === hotel).map(({ sconto_vendita }) => sconto_vendita)) ?? NONE,
    allowsPaymentDiscount, endsWithQuotas, payments: offered,
    tradeInLimit: smallest(rows.map(({ delta }) => delta)),
  };
}

/** The months until the first of some quotas ends. Each quota has them in its note, as the third and fourth letter. With `{ 12: 25 }` a 12 there counts as 25 months. */
export function monthsLeft(quotas: readonly QuotaRow[], countedAs: Readonly<Record<number, number>>): number {
  const months = quotas.map(({ note }) => parseInt((note ?? '').slice(2, 4))).filter((months) => !Number.isNaN(months));
  return Math.min(...months.map((months) => countedAs[months] ?? months));
}

/** The smallest of the values after the last missing one, but 0 if any value is 0. The back office reckons in the same way. */
const smallest = (values: readonly (Amount | null)[]): Amount | null => values.reduce((least, value) => {
  if (value === null) return least !== null && big(least).eq(0) ? least : null;
  return least === null || big(value).lt(big(least)) ? value : least;
}, null);
