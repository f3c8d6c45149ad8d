import type { Sql } from '../database.ts';
import { sql, type Query } from '../sql.ts';

/** The companies that have synchronised an area, with the time. If they can't be read, the step continues without them. */
export async function lastSyncs(db: Sql, area: '_RUBR' | '_ARTI'): Promise<{ company: number; time: number }[]> {
  return db.select<{ company: number; time: number }>(sql`
    SELECT id_az_mrv AS company, CAST(valore AS INTEGER) AS time
    FROM cfg_prop WHERE codice = 'LSYNC' AND valore LIKE ${`%|${area}%`} ORDER BY id`).catch(() => []);
}

/**
 * Makes the next synchronisation download an area in full, because new columns are only filled that way. Pictures and questionnaires would need more: see `forget` in
 * core/area.ts.
 */
export const downloadAgain = (area: '_ARTI' | '_CATA' | '_DOCU' | '_LIST' | '_PRCR' | '_RUBR'): Query =>
  sql`DELETE FROM cfg_prop WHERE codice = 'LSYNC' AND valore LIKE ${`%|${area}`}`;
