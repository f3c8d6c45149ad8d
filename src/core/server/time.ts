// The server says what has changed since a time, and the device's clock may be wrong.
import { shared } from '#base/shared.ts';

const MINUTE = 60_000;

/** By how many milliseconds the device's clock is ahead of the server's, in whole minutes: an answer takes a while and names only the second. */
const ahead = shared(0);

/**
 * The time on the server's clock, as its last answer told it. What is noted of a synchronisation is this time, and what is compared with it, too.
 * A browser may hide the time of the answers; then it is that of the device.
 */
export const serverTime = (): number => Date.now() - ahead.value;

/** Reads the time of an answer. */
export function setServerTime({ headers }: Response): void {
  const time = Date.parse(headers.get('date') ?? '');
  if (time) ahead.value = Math.round((Date.now() - time) / MINUTE) * MINUTE;
}

/** From when on to ask for changes, given the time of the last synchronisation, or 0: some minutes earlier, and never in the future. */
export const changesSince = (last: number): number => Math.max(0, Math.min(last, serverTime()) - 5 * MINUTE);
