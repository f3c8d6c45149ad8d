// When the areas of a company, or of one of its customers and prospects, were last synchronised.
import { idOf, type Person } from '#contacts/person.ts';
import { forgetSubjectSync, forgetSync, getJsonLastSyncroDate, idSO_getInfoSyncPuntuale } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';
import type { Area } from './area.ts';
import { areas } from './areas.ts';
import { uses, type SyncCompany } from './companies.ts';

export interface LastTime {
  readonly area: Area;
  /** 0 when it never was. */
  readonly time: number;
  /** It can be forgotten; a subject also shows the time of his company, which he can't. */
  readonly own: boolean;
}

const subjectKey = (person: Person) => ({ id_ditta: person.id_az_mrv!, tp_object: `SOG_${person.tipo}`, id_object: idOf(person) });

export async function lastTimes(db: Sql, owner: SyncCompany | Person): Promise<LastTime[]> {
  const ofCompany = (id: number | null, { code }: Area): number => Number(getJsonLastSyncroDate()[`${id!}|${code}`] ?? 0);
  if ('modules' in owner) {
    return areas.filter((area) => uses(owner, area)).map((area) => {
      const time = ofCompany(owner.id, area);
      return { area, time, own: time > 0 };
    });
  }
  const noted = new Map((await idSO_getInfoSyncPuntuale(db, subjectKey(owner))).map(({ area, whenlog }) => [area, whenlog]));
  return areas.filter(({ subjects }) => subjects?.includes(owner.tipo))
    .map((area) => ({ area, time: noted.get(area.code) ?? ofCompany(owner.id_az_mrv, area), own: noted.has(area.code) }));
}

/** The next time everything of the area is downloaded again. */
export async function forget(db: Sql, owner: SyncCompany | Person, area: Area): Promise<void> {
  if ('modules' in owner) {
    await forgetSync(db, owner.id, area.code);
    await area.forget?.(db, owner.id);
  } else await forgetSubjectSync(db, { ...subjectKey(owner), area: area.code });
}
