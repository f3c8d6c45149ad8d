// Discounts in percent, which are taken off a price one after the other. A negative one raises it.
import type Big from 'big.js';
import { big, plain, rounded, type Amount } from './amount.ts';

/** A discount as it is stored or typed. An empty one or a text that is no number is none. */
export type Discount = Amount | string | null | undefined;

const given = (discount: Discount): discount is Amount | string =>
  discount !== null && discount !== undefined && discount !== '' && !Number.isNaN(Number(discount));

/** So many decimals that nothing is lost: a price is rounded only once, after its last discount. */
const ALL = 12;

/** A discount as a number, 0 for none. */
export const percent = (discount: Discount): Amount => rounded(big(Number(discount) || 0), ALL);

/** Discounts as the user sees them: "10% 7,5%". */
export const discountsText = (discounts: readonly Discount[]): string =>
  discounts.map(percent).filter(Number).map((discount) => `${plain(discount)}%`).join(' ');

/** A price less its discounts, not rounded. */
export const less = (price: Amount | null, discounts: readonly Discount[]): Big =>
  discounts.filter((discount) => Number(discount)).reduce((rest, discount) => rest.times(big(100).minus(big(percent(discount)))).div(100), big(price));

interface Terms {
  /** The three discounts of the price. */
  readonly list: readonly Discount[];
  /** The three discounts that the customer gets on every row. */
  readonly customer: readonly Discount[];
  readonly price: Amount | null;
  /** The price per second unit. */
  readonly price2?: Amount | null;
  /**
   * The rule of the document's type. 0: the customer's discounts replace those of the price, if one of them is at least 1 %. 1: they follow them. 2: those of
   * the price are taken off the price at once, and only the customer's are listed. 3: the customer's don't count.
   */
  readonly rule: number;
}

interface Joined {
  /** Up to six. Those that are missing are 0. */
  readonly sconti: readonly Amount[];
  readonly unitario: Amount | null;
  readonly unitario2: Amount | null;
}

const NONE = ['0', '0', '0'];

/** Joins the discounts of a price with those of the customer. A discount that is not given leaves its place to the next one. */
export function idO_ricavaScontiSecondoGESCO({ list, customer, price, price2 = null, rule }: Terms): Joined {
  const net = (price: Amount | null): Amount | null => (rule === 2 && price ? rounded(less(price, list), ALL) : price);
  const replaced = rule === 2 || rule === 0 && customer.some((discount) => big(percent(discount)).abs().gte(1));
  const six = replaced ? [...customer, ...NONE] : [...list, ...(rule === 3 ? NONE : customer)];
  return { sconti: six.filter(given).map(percent), unitario: net(price), unitario2: net(price2) };
}
