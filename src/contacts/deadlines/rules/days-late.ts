const DAY = 86_400_000;

/** How many whole days a payment is late, by its day "31/12/2026": 0 on that day and the one before, less than 0 earlier. */
export function daysLate(due: string | null, now: Date): number {
  const [day, month, year] = (due ?? '').split('/').map(Number) as [number, number, number];
  const local = now.getTime() - now.getTimezoneOffset() * 60_000;
  return Math.trunc((local - Date.UTC(year, month - 1, day)) / DAY) || 0;
}
