import { Failure } from '#base/failure.ts';
import { ServerError } from './request.ts';

const causeOf = (error: unknown): unknown => (error instanceof Failure && error.cause instanceof Error ? causeOf(error.cause) : error);

/** The reason if the server has refused something, and undefined if it has not answered or anything else has failed. */
export function refusalOf(error: unknown): string | undefined {
  const cause = causeOf(error);
  return cause instanceof Failure || cause instanceof ServerError && cause.refused ? (error as Error).message : undefined;
}

/**
 * Whether the server may have taken what was sent, although it has not said so. It has not if the request never left the device, or if it refuses the token or the
 * request itself, for instance a file that is too large.
 */
export function mayHaveArrived(error: unknown): boolean {
  const cause = causeOf(error);
  return refusalOf(error) === undefined && !(cause instanceof ServerError && (cause.stayed || cause.status >= 400 && cause.status < 500));
}

/**
 * Whether only the thing that was asked for or sent has failed, so that others still have a chance. Any answer counts, also an error status, or one that can't be
 * read: the same thing may cause it every time. Without an answer the line is gone, and without a valid token all would fail.
 */
export function concernsOnlyThis(error: unknown): boolean {
  const cause = causeOf(error);
  return cause instanceof Failure || cause instanceof ServerError && !cause.silent && !cause.stayed;
}

/**
 * Passes over an error if the server can't or won't tell what it is asked for. Half an answer is an error all the same, and so is a broken line: the next answer may be
 * whole.
 */
export function passOver(error: unknown): undefined {
  const cause = causeOf(error);
  if (!(cause instanceof Failure || cause instanceof ServerError && cause.status > 0)) throw error;
}
