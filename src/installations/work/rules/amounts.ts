import { big, rounded, type Amount } from '#base/amount.ts';
import { less } from '#base/discounts.ts';
import type { PraticheArtRow } from '#database/rows.ts';

/** So many decimals that nothing is lost. */
const ALL = 12;

/**
 * The amount of a row before and after its discounts. Only the first three count. The quantity is counted in sixtieths, because 1 h 40 min has endless decimals in hours:
 * what was cut off them can cost a cent.
 */
export function amountsOf({ qta, importo, p1, p2, p3 }: Pick<PraticheArtRow, 'qta' | 'importo' | 'p1' | 'p2' | 'p3'>): { readonly gross: Amount; readonly net: Amount } {
  const sixtieths = rounded(big(qta).times(60), 8);
  const gross = rounded(big(sixtieths).times(big(importo)).div(60), ALL);
  return { gross, net: rounded(less(gross, [p1, p2, p3]), ALL) };
}
