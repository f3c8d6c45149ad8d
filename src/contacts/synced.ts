// Says when a single person was last synchronised.
import { subjectSyncTime, type AreaCode } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';
import { idOf, type Person } from './person.ts';
import { isNew } from './rules/person-text.ts';

/** The key under which the times of a person are stored. */
export const syncKey = (person: Person): { id_ditta: number; tp_object: string; id_object: string } =>
  ({ id_ditta: person.id_az_mrv!, tp_object: `SOG_${person.tipo}`, id_object: idOf(person) });

/** When an area was last synchronised for a person, alone or with its company. It is 0 when it never was, or the server does not know the person yet. */
export const syncedAt = async (db: Sql, person: Person, area: AreaCode): Promise<number> =>
  (isNew(person) ? 0 : subjectSyncTime(db, { area, ...syncKey(person) }));
