// The season that the prices for work depend on.
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { serverTime } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import { seasonsOf } from '#documents/configuration.ts';
import { idO_getInfoAz, lastGetInfoAzSync } from '#documents/exchange/information.ts';
import { currentSeasons } from '#documents/rules/seasons.ts';

/** The code of the season that has begun last. */
export async function currentSeason(company: number): Promise<string> {
  const failed = text('mob.Pra_ImpCaricareEsercizio');
  const seasons = await seasonsOf(company).catch(worded((reason) => `${failed} (${reason})`));
  const [latest] = currentSeasons(seasons, Date.now());
  if (!latest) throw new Failure(failed);
  return latest.idi;
}

const HOUR = 3_600_000;

/**
 * Downloads the seasons if there is no current one, at most once an hour. Otherwise only the synchronisation of documents does this: some technicians have none, and
 * all others could not report anything from New Year's Day until they think of it.
 */
export async function completeSeasons(db: Sql, company: number): Promise<void> {
  const isKnown = await currentSeason(company).catch(() => '') !== '';
  if (!isKnown && lastGetInfoAzSync.value < serverTime() - HOUR) await idO_getInfoAz(db);
}
