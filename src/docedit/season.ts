import { idO_getNextNumeroDoc } from '#core/counters.ts';
import type { Sql } from '#database/database.ts';
import type { Season } from '#documents/configuration.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { counterFor } from '#documents/numbering.ts';
import { withSeason } from '#documents/rules/header-changes.ts';

/** Puts a new document into a season, and shows the number that it will probably get there. */
export const numbered = async (db: Sql, header: DocumentHeader, season: Season): Promise<DocumentHeader> =>
  ({ ...withSeason(header, season), nr_doc_web: await idO_getNextNumeroDoc(db, await counterFor(db, header, season.ide)) });
