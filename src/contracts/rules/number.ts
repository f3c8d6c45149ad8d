// The number of a contract: that of the device, the year and a counter, as in "00072025003".

/** The contracts of a device are counted by numbering code and year. The first one has the number 0. */
export const counterOf = <Y extends string | number>(company: number, code: string, season: Y) => ({ company, code, season, first: 0 });

export const contractNumber = (device: string, year: number, count: number): string => `${device.padStart(4, '0')}${year}${String(count).padStart(3, '0')}`;

/** The year and the counter in a number. Devices above 9999 make the number longer. */
export function readNumber(number: string, device: string): { readonly year: string; readonly count: number } {
  const at = Math.max(device.length, 4);
  return { year: number.slice(at, at + 4), count: Number(number.slice(at + 4)) };
}
