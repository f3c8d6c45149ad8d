// A visit recurs on a day of the week, 1 for Monday; the day of a single visit is held as its midnight UTC.

export const weekdayOf = (now: Date): number => now.getDay() || 7;

/** The device's date, whatever it is in Greenwich. */
export const visitDay = (now: Date): number => Date.UTC(now.getFullYear(), now.getMonth(), now.getDate());
