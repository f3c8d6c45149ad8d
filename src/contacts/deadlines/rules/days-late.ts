const DAY = 86_400_000;

/** How many whole days a payment that was due on "31/12/2026" is late. It is 0 on that day and the day before, and negative earlier. */
export function daysLate(due: string | null, now: Date): number {
  const [day, month, year] = (due ?? '').split('/').map(Number) as [number, number, number];
  const local = now.getTime() - now.getTimezoneOffset() * 60_000;
  return Math.trunc((local - Date.UTC(year, month - 1, day)) / DAY) || 0;
}
