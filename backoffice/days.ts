// Days of the demo data, in milliseconds.
export const DAY = 86_400_000;
export const today = (): number => new Date().setHours(0, 0, 0, 0);
