import { Failure } from '#base/failure.ts';
import { ServerError } from '#core/server/request.ts';

/** The reason if the server has refused something, and undefined if it has not answered or anything else has failed. */
export function refusalOf(error: unknown): string | undefined {
  const cause = error instanceof Failure && error.cause instanceof Error ? error.cause : error;
  return cause instanceof Failure || cause instanceof ServerError && cause.refused ? (error as Error).message : undefined;
}
