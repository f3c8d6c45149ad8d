// What a contract costs. Every screen, document and message shows these amounts.
import type Big from 'big.js';
import { big, rounded, type Amount } from '#base/amount.ts';
import { isMandate, type ContractData, type QuotaRow } from '../contract.ts';
import { conditionsOf, type Conditions, type Configuration } from './conditions.ts';
import { discounted, divided, lowered, sum } from './money.ts';
import { addsUp } from './plan.ts';
import { PERSONAL, withoutPlan } from './without-plan.ts';

/** The quotas of one hotel. */
export interface HotelSummary {
  readonly cod_hotel: string;
  readonly des_hotel: string;
  readonly tipo_riga: QuotaRow['tipo_riga'];
  readonly righe: readonly QuotaRow[];
  readonly totale: Amount;
  readonly totaleSco: Amount;
}

/** The sums that the total depends on, before the discount for the payment. */
export interface Sums {
  readonly sale: Big;
  readonly taxable: Big;
  readonly tradeIn: Big;
  /** The part of the taxable sale up to which the trade-in is recognised. */
  readonly limit: Amount | null;
}

/**
 * Prices a contract anew. Discounts that are no longer allowed are lowered. A payment code that is no longer offered is removed, and so is a plan that no
 * longer adds up to the total.
 */
export function priced(contract: ContractData, configuration: Configuration): ContractData {
  if (isMandate(contract)) return withTotals(contract, sumsOf(contract, null));
  const offered = withOfferedPayment(contract, configuration);
  const conditions = conditionsOf(offered, configuration);
  const allowed = withAllowedDiscounts(offered, conditions);
  const next = withTotals(allowed, sumsOf(allowed, conditions.tradeInLimit));
  return next.righePag && !addsUp(next) ? priced(withoutPlan(next), configuration) : next; // the discount of the user's own plan goes with it
}

/** Completes a contract whose documents are made: nothing that they say may change. */
export function asSigned(contract: ContractData): ContractData {
  const { taxable } = sumsOf(contract, null);
  const recognised = sum(contract.righeVen.map((row) => row.prezzo_abbattuto ?? discounted(row.prezzo, row.p1)));
  return { ...contract, ...deltas(contract, taxable, recognised) };
}

export function sumsOf({ righeAcq, righeVen, p_sco2, perm_mod_sn }: ContractData, limit: Amount | null): Sums {
  return {
    sale: sum(righeAcq.map(({ prezzo, p1 }) => discounted(prezzo, p_sco2, p1))),
    taxable: sum(righeAcq.map(({ imponib_immob, p1 }) => discounted(imponib_immob, p_sco2, p1))),
    tradeIn: sum(righeVen.map(({ prezzo, p1 }) => discounted(prezzo, p1))),
    limit: perm_mod_sn === 'S' ? null : limit,
  };
}

/** What is recognised of the trade-in, given the discount for the payment. */
export function recognised({ taxable, tradeIn, limit }: Sums, paymentDiscount: Amount | null | undefined): Big {
  if (limit === null || [0, 1].includes(Number(limit))) return tradeIn; // 0 and 1 stand for no limit, too
  const most = big(discounted(rounded(taxable), paymentDiscount)).times(big(limit));
  return tradeIn.gt(most) ? lowered(most) : tradeIn;
}

/** What the customer has to pay, given the discount for the payment. */
export function toPay(sums: Sums, paymentDiscount: Amount | null | undefined): Amount {
  const rest = big(discounted(rounded(sums.sale), paymentDiscount)).minus(recognised(sums, paymentDiscount));
  return rounded(rest.lt(0) ? big(0) : rest);
}

function withOfferedPayment(contract: ContractData, configuration: Configuration): ContractData {
  const { cod_pag } = contract;
  const isOffered = !cod_pag || cod_pag === PERSONAL || conditionsOf(contract, configuration).payments.some((payment) => payment.cod_pag === cod_pag);
  return isOffered ? contract : withoutPlan({ ...contract, cod_pag: null, des_pag: null });
}

function withAllowedDiscounts(contract: ContractData, { paymentDiscount, siteDiscount, hotelDiscount }: Conditions): ContractData {
  return {
    ...contract,
    p_sco1: atMost(contract.p_sco1, paymentDiscount),
    p_sco2: atMost(contract.p_sco2, siteDiscount),
    righeAcq: contract.righeAcq.map((row) => ({ ...row, p1: atMost(row.p1, hotelDiscount(row.cod_hotel)) })),
  };
}

const atMost = (discount: Amount | null | undefined, most: Amount): Amount => (big(discount ?? null).gt(big(most)) ? most : discount ?? rounded(big(0)));

function withTotals(contract: ContractData, sums: Sums): ContractData {
  const { p_sco1, righeVen } = contract;
  const value = recognised(sums, p_sco1);
  const shares = value.eq(sums.tradeIn) ? [] : divided(value, righeVen.map(({ prezzo }) => value.times(big(prezzo)).div(sums.tradeIn)));
  return {
    ...contract, ...deltas(contract, sums.taxable, value),
    tot_imp: isMandate(contract) ? rounded(value) : toPay(sums, p_sco1),
    righeVen: righeVen.map((row, i) => ({ ...row, prezzo_abbattuto: shares[i] ?? null })),
  };
}

function deltas({ p_sco1, righeVen }: ContractData, taxable: Big, recognised: Big): Pick<ContractData, 'totDelta' | 'totDelta2'> {
  const sale = big(discounted(rounded(taxable), p_sco1));
  const net = sum(righeVen.map(({ imp_ctr_netto }) => imp_ctr_netto));
  const isKnown = righeVen.every(({ imp_ctr_netto }) => (imp_ctr_netto ?? null) !== null) && !net.eq(0);
  return { totDelta: rounded(sale.minus(recognised)), totDelta2: isKnown ? rounded(sale.minus(net)) : 'Non Calcolabile' };
}

/** The quotas by hotel, in the order of their first quota. */
export function byHotel(quotas: readonly QuotaRow[], siteDiscount?: Amount | null): HotelSummary[] {
  return [...new Set(quotas.map(({ cod_hotel }) => cod_hotel))].map((hotel) => {
    const righe = quotas.filter(({ cod_hotel }) => cod_hotel === hotel);
    return {
      cod_hotel: hotel ?? '', des_hotel: righe[0]!.des_hotel ?? '', tipo_riga: righe[0]!.tipo_riga, righe,
      totale: rounded(sum(righe.map(({ prezzo }) => prezzo))),
      totaleSco: rounded(sum(righe.map(({ prezzo, p1 }) => discounted(prezzo, siteDiscount, p1)))),
    };
  });
}
