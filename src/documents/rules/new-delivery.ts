// When new rows of a document are delivered.
import type { DeliveryDate } from '#articles/stock/rules/arrivals.ts';

interface Terms {
  /** The date of the document or, if it has none, the first on which new goods can be delivered. */
  readonly wanted: number | null | undefined;
  readonly today: number;
  /** The dates to choose from, if not every day is one. */
  readonly open?: readonly Pick<DeliveryDate, 'data'>[] | undefined;
}

/** A new row is delivered on the wanted date if it is open, otherwise on the next one that is. Nothing is delivered before today. */
export function newDelivery({ wanted, today, open }: Terms): number | null {
  const from = Math.max(wanted ?? 0, today);
  if (open) return open.find(({ data }) => data >= from)?.data ?? null;
  return wanted ? from : null;
}
