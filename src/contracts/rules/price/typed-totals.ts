// Totals that the user types are spread over the prices of the quotas. From then on the whole trade-in is recognised.
import type Big from 'big.js';
import { big, rounded, type Amount } from '#base/amount.ts';
import { less } from '#base/discounts.ts';
import type { ContractData, QuotaRow } from '../contract.ts';
import { discounted, lowered, sum } from './money.ts';
import { valueOf } from './trade-in.ts';
import { withoutPlan } from './without-plan.ts';

/** Spreads a new total of the sale. The taxable amounts change with the prices. */
export function withSaleTotal(contract: ContractData, total: Amount): ContractData {
  const { righeAcq, p_sco2 } = contract;
  const prices = spread(righeAcq, total, ({ prezzo }) => prezzo, p_sco2);
  return typed({
    ...contract,
    righeAcq: righeAcq.map((row, i) => {
      const { prezzo, imponib_immob = null } = row;
      const taxable = big(prezzo).eq(0) ? imponib_immob : rounded(big(imponib_immob).times(big(prices[i]!)).div(big(prezzo)));
      return { ...row, prezzo: prices[i]!, imponib_immob: taxable };
    }),
  });
}

/** Spreads a new total of the trade-in, or of the quotas that a mandate sells again. */
export function withTradeInTotal(contract: ContractData, total: Amount): ContractData {
  const prices = spread(contract.righeVen, total, valueOf);
  return typed({ ...contract, righeVen: contract.righeVen.map((row, i) => ({ ...row, prezzo: prices[i]!, prezzo_abbattuto: null })) });
}

const typed = (contract: ContractData): ContractData => withoutPlan({ ...contract, perm_mod_sn: 'S' });

/** The new prices are multiples of 50. The last one takes what is missing to the total, which is the sum of the prices less their discounts. */
function spread(rows: readonly QuotaRow[], total: Amount, priceOf: (row: QuotaRow) => Amount, siteDiscount?: Amount | null): Amount[] {
  const beforeDiscounts = (amount: Big, { p1 }: QuotaRow): Big => {
    const part = less(rounded(big(1)), [siteDiscount, p1]);
    return part.eq(0) ? amount : amount.div(part);
  };
  const old = sum(rows.map((row) => discounted(priceOf(row), siteDiscount, row.p1)));
  const prices = rows.slice(0, -1).map((row) =>
    rounded(lowered(old.eq(0) ? beforeDiscounts(big(total).div(rows.length), row) : big(priceOf(row)).times(big(total)).div(old))));
  const missing = big(total).minus(sum(prices.map((price, i) => discounted(price, siteDiscount, rows[i]!.p1))));
  return [...prices, ...rows.slice(-1).map((row) => rounded(beforeDiscounts(missing, row)))];
}
