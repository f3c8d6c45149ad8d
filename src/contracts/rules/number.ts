// The number of a contract: that of the device, the year and a counter, as in "00072025003".

/** The contracts of a device are counted by numbering code and year. The first one has the number 0. */
export const counterOf = <Y extends string | number>(company: number, code: string, season: Y) => ({ company, code, season, first: 0 });

export const contractNumber = (device: string, year: number, count: number): string => `${device.padStart(4, '0')}${year}${String(count).padStart(3, '0')}`;

/** The counter in a number. Devices above 9999 make the number longer. */
export const countIn = (number: string, device: string): number => Number(number.slice(Math.max(device.length, 4) + 4));
