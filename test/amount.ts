import { big, rounded, type Amount } from '#base/amount.ts';

/** An amount as it is stored: `amount(12.5)`. */
export const amount = (value: number | string): Amount => rounded(big(value), 12);
