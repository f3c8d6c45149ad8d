// When single people of the address book were synchronised.
import { subjectSyncTime, type AreaCode } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';
import { idOf, type Person } from './person.ts';
import { isNew } from './rules/person-text.ts';

/** What somebody's times are noted by. */
export const syncKey = (person: Person): { id_ditta: number; tp_object: string; id_object: string } =>
  ({ id_ditta: person.id_az_mrv!, tp_object: `SOG_${person.tipo}`, id_object: idOf(person) });

/** When an area was last synchronised for somebody, alone or with his company; 0 when it never was, or the server does not know him yet. */
export const syncedAt = async (db: Sql, person: Person, area: AreaCode): Promise<number> =>
  (isNew(person) ? 0 : subjectSyncTime(db, { area, ...syncKey(person) }));
