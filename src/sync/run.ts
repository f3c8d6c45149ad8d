// Brings companies up to date, area by area.
import { step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idS_getDitteUtente } from '#core/company/download.ts';
import { getJsonLastSyncroDate, idOrd_updateDataSync } from '#core/last-sync.ts';
import { toldEnough } from '#core/newer-app.ts';
import { synchronising } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import { masked } from '#ui/mask.ts';
import type { Area } from './area.ts';
import { areas } from './areas.ts';
import { syncCompanies, uses } from './companies.ts';

/** Synchronises everything of these companies, their configuration first. The next run completes what this one could not. */
export const idS_eseguiAziendeSyncAll = (db: Sql, companies: readonly number[]): Promise<void> => synchronising(async () => {
  await masked(text('mob.Load_RichiestaDati'), async () => {
    await step('SyncAll 1', idS_getDitteUtente(db, 'appver'));
    await step('SyncAll 2', idS_getDitteUtente(db, 'az'));
  });
  for (const area of areas) if (area.isAutomatic?.() ?? true) await download(db, area, companies);
  toldEnough.value = 'S'; // until the user synchronises again
});

/** Synchronises one area of these companies. */
export const syncArea = (db: Sql, area: Area, companies: readonly number[]): Promise<void> => synchronising(() => download(db, area, companies));

async function download(db: Sql, area: Area, companies: readonly number[]): Promise<void> {
  const concerned = (await syncCompanies(db)).filter((company) => companies.includes(company.id) && uses(company, area));
  if (concerned.length === 0) return;
  await masked(`${text('mob.Load_RichiestaDati')} (${text(area.label)})`, () => step(area.tag, (async () => {
    if (area.section) await idS_getDitteUtente(db, area.section);
    for (const { id } of concerned) {
      const [time, since] = [Date.now(), getJsonLastSyncroDate()[`${id}|${area.code}`]];
      await area.run(db, id, since ? Number(since) : undefined);
      await idOrd_updateDataSync(db, id, area.code, time); // after an interruption the same changes come again
    }
  })()));
}
