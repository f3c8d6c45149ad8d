// Amounts of a contract: what the user types, and the multiples of 50 in which values are recognised.
import type Big from 'big.js';
import { big, formatted, rounded, type Amount } from '#base/amount.ts';
import { less, type Discount } from '#base/discounts.ts';

/** Reads an amount as the keypad returns it, "1234.56", or as a field shows it: "1.234,56". Further decimals are cut off. It is undefined if it is no number. */
export function typedAmount(typed: string): Amount | undefined {
  const text = typed.includes(',') ? typed.replaceAll('.', '').replace(',', '.') : typed;
  return /^\d+\.?\d*$/.test(text.trim()) ? rounded(big(text.trim()).round(2, 0)) : undefined;
}

/** A discount as the user sees it, without zeros at its end: "10" or "2,5". */
export const percentText = (discount: Amount): string => formatted(discount).replace(/,?0{1,2}$/, '');

export const sum = (amounts: readonly (Amount | null | undefined)[]): Big => amounts.reduce<Big>((total, amount) => total.plus(big(amount ?? null)), big(0));

/** An amount less its discounts, in cents. */
export const discounted = (amount: Amount | null | undefined, ...discounts: readonly Discount[]): Amount => rounded(less(amount ?? rounded(big(0)), discounts));

/** An amount lowered to a multiple of 50. A fraction of a cent doesn't lower it. */
export function lowered(amount: Big): Big {
  const cents = big(rounded(amount));
  return cents.minus(cents.mod(50));
}

/** Divides a total: each part is lowered to a multiple of 50, and the last one takes the rest. */
export function divided(total: Big, parts: readonly Big[]): Amount[] {
  const all = parts.slice(0, -1).map(lowered);
  return [...all, total.minus(all.reduce((sum, part) => sum.plus(part), big(0)))].map((part) => rounded(part));
}
