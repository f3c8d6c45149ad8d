// The season of a new document.
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idO_getNextNumeroDoc } from '#core/counters.ts';
import type { Sql } from '#database/database.ts';
import { seasonsOf, type DocumentType, type Season } from '#documents/configuration.ts';
import { idO_getInfoAz } from '#documents/exchange/information.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { counterFor } from '#documents/numbering.ts';
import { withSeason } from '#documents/rules/header-changes.ts';
import { usableSeasons } from '#documents/rules/seasons.ts';
import { leavable } from '#ui/mask.ts';

/** Refuses a new document if there is no season for it. On the first days of a year the device may not have the new one yet, so it asks the server. */
export async function requireSeason(db: Sql, company: number, { tp_num = 'E' }: DocumentType): Promise<void> {
  const exists = async (): Promise<boolean> => usableSeasons(await seasonsOf(company), { tp_num }, Date.now()).length > 0;
  if (await exists()) return;
  const missing = text('mob.Doc_NoCurrentSeason');
  await leavable(() => idO_getInfoAz(db).catch(worded((reason) => `${missing} (${reason})`)));
  if (!await exists()) throw new Failure(missing);
}

/** Puts a new document into a season, and shows the number that it will probably get there. */
export const numbered = async (db: Sql, header: DocumentHeader, season: Season): Promise<DocumentHeader> =>
  ({ ...withSeason(header, season), nr_doc_web: await idO_getNextNumeroDoc(db, await counterFor(db, header, season.ide)) });
