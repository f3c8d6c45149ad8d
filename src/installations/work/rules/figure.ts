import { big, formatted, rounded, type Amount } from '#base/amount.ts';

/** An amount or quantity of work as the user sees it: whole ones have no decimals. */
export function figure(value: Amount | number | null): string {
  const shown = rounded(big(value));
  return formatted(shown, Number(shown) % 1 ? 2 : 0);
}
