/** The days between the signing of a contract and the first period that the customer can use. */
const DAYS = 60;

/** The year in which the customer can use a quota for the first time. Before the contract is signed it is that of the period. */
export function firstYear(period: number, signed: number | null | undefined): number {
  const begins = new Date(period);
  if (!signed) return begins.getFullYear();
  const earliest = new Date(signed);
  earliest.setDate(earliest.getDate() + DAYS);
  return begins.getFullYear() + (begins.setHours(0, 0, 0, 0) < earliest.setHours(0, 0, 0, 0) ? 1 : 0);
}
