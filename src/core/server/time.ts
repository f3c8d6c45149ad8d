// Compares the clocks. The server reports changes since a time, and the device's clock may be wrong.
import { shared } from '#base/shared.ts';

const MINUTE = 60_000;

/** The milliseconds by which the device's clock is ahead of the server's, in whole minutes: an answer takes a moment, and its time is in whole seconds. */
const ahead = shared(0);

/**
 * A time of the device on the server's clock, according to its last answer. It is used for the times of synchronisations, and for everything that is
 * compared with them. Before the first answer, or if a browser hides the time of the answers, it is the time of the device.
 */
export const serverTime = (time = Date.now()): number => time - ahead.value;

/** Reads the server's time from an answer. */
export function setServerTime({ headers }: Response): void {
  const time = Date.parse(headers.get('date') ?? '');
  if (time) ahead.value = Math.round((Date.now() - time) / MINUTE) * MINUTE;
}

/** The time from which changes are requested, given the time of the last synchronisation or 0. It is some minutes earlier, and never in the future. */
export const safelyBefore = (last: number): number => Math.max(0, Math.min(last, serverTime()) - 5 * MINUTE);
