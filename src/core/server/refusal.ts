import { Failure } from '#base/failure.ts';
import { ServerError } from './request.ts';

const causeOf = (error: unknown): unknown => (error instanceof Failure && error.cause instanceof Error ? error.cause : error);

/** The reason if the server has refused something, and undefined if it has not answered or anything else has failed. */
export function refusalOf(error: unknown): string | undefined {
  const cause = causeOf(error);
  return cause instanceof Failure || cause instanceof ServerError && cause.refused ? (error as Error).message : undefined;
}

/** Whether only the thing that was sent has failed, so that others can still be sent. An error status counts: the same thing may cause it every time. */
export function concernsOnlyThis(error: unknown): boolean {
  const cause = causeOf(error);
  return cause instanceof Failure || cause instanceof ServerError && cause.status > 0;
}
