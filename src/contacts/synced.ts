import { subjectSyncTime, type AreaCode } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';
import { idOf, type Person } from './person.ts';

/** When an area was last synchronised for somebody, alone or with his company; 0 when it never was. */
export const syncedAt = (db: Sql, person: Person, area: AreaCode): Promise<number> =>
  subjectSyncTime(db, { area, tp_object: `SOG_${person.tipo}`, id_object: idOf(person), id_ditta: person.id_az_mrv! });
