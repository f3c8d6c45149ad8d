// When the areas of a company, or of a person in its address book, were last synchronised.
import type { TextKey } from '#base/texts.ts';
import type { Person } from '#contacts/person.ts';
import { areasOf } from '#contacts/subject-sync/areas.ts';
import { syncedAt, syncKey } from '#contacts/synced.ts';
import { hasArea, type SyncCompany } from '#core/area.ts';
import { forgetSubjectSync, forgetSync, getJsonLastSyncroDate, idO_updateDataPuntuale, idSO_getInfoSyncPuntuale, type AreaCode } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';
import { areas } from './areas.ts';

export type Owner = SyncCompany | Person;

export interface LastTime {
  readonly code: AreaCode;
  readonly label: TextKey;
  /** 0 when it never was. */
  readonly time: number;
  /** Whether it can be forgotten here. A person without a time of its own has that of the company, which can't, except for documents. */
  readonly own: boolean;
}

export async function lastTimes(db: Sql, owner: Owner): Promise<LastTime[]> {
  if ('modules' in owner) {
    return areas.filter((area) => hasArea(owner, area)).map(({ code, label }) => {
      const time = Number(getJsonLastSyncroDate()[`${owner.id}|${code}`] ?? 0);
      return { code, label, time, own: time > 0 };
    });
  }
  const noted = (await idSO_getInfoSyncPuntuale(db, syncKey(owner))).filter(({ whenlog }) => whenlog).map(({ area }) => area);
  return Promise.all(areasOf(owner).map(async ({ code, label }) => ({
    code, label, time: await syncedAt(db, owner, code), own: code === '_DOCU' || noted.includes(code),
  })));
}

/** Forgets when an area was synchronised, so that everything of it is downloaded again. */
export async function forget(db: Sql, owner: Owner, code: AreaCode): Promise<void> {
  if ('modules' in owner) {
    await forgetSync(db, owner.id, code);
    await areas.find((area) => area.code === code)!.forget?.(db, owner.id);
    return;
  }
  const key = { ...syncKey(owner), area: code };
  if (code === '_DOCU') await idO_updateDataPuntuale(db, { ...key, whenlog: null }); // without this, only changes since the time of the company would come
  else await forgetSubjectSync(db, key);
}
