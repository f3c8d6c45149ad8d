import { big, formatted, rounded, type Amount } from '#base/amount.ts';

/** An amount or quantity of work as the user sees it: whole ones have no decimals. */
export function figure(value: Amount | number | null): string {
  const shown = rounded(big(value));
  return formatted(shown, Number(shown) % 1 ? 2 : 0);
}

/** An amount or quantity as it can be typed. It has many decimals, because small parts cost less than a cent. */
export const exact = (value: Amount | number | string | null): Amount => rounded(big(value), 6);
