// Brings companies up to date, area by area.
import { step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { CompaniesFailed, syncArea, type Area, type SyncCompany } from '#core/area.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { toldEnough } from '#core/newer-app.ts';
import { synchronising } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import { reason } from '#ui/act.ts';
import { tell } from '#ui/dialogs.ts';
import { masked } from '#ui/mask.ts';
import { areas } from './areas.ts';
import { syncCompanies } from './companies.ts';

/** Synchronises everything of these companies, their configuration first. The next run completes what this one could not. */
export const idS_eseguiAziendeSyncAll = (db: Sql, companies: readonly number[]): Promise<void> => synchronising(db, async () => {
  await masked(text('mob.Load_RichiestaDati'), async () => {
    await step('SyncAll 1', idS_getDitteUtente(db, 'appver'));
    toldEnough.value = 'S'; // the areas ask for the companies, too; this holds until the user synchronises again
    await step('SyncAll 2', idS_getDitteUtente(db, 'az'));
  });
  const chosen = await chosenFrom(db, companies);
  await download(db, { areas: areas.filter(({ isAutomatic }) => isAutomatic?.(chosen) ?? true), companies, isFull: true });
});

/** Synchronises some areas of these companies. */
export const syncAreas = (db: Sql, areas: readonly Area[], companies: readonly number[]): Promise<void> => synchronising(db, () => download(db, { areas, companies }));

interface Wanted {
  readonly areas: readonly Area[];
  readonly companies: readonly number[];
  /** Whether the run goes on after areas that may fail. */
  readonly isFull?: boolean;
}

/** Downloads one area after the other. For a company that fails in one of them the run ends there, but the others get everything. */
async function download(db: Sql, { areas, companies, isFull }: Wanted): Promise<void> {
  const failures = new Map<number, Error>();
  for (const area of areas) {
    await syncArea(db, area, () => chosenFrom(db, companies.filter((id) => !failures.has(id)))).catch((error: Error) => {
      if (isFull && area.mayFail) return void tell(reason(error)); // a notice would be replaced by the one at the end
      if (!(error instanceof CompaniesFailed)) throw error;
      error.failures.forEach((failure, company) => failures.set(company, failure));
    });
  }
  if (failures.size > 0) throw new CompaniesFailed(failures);
}

const chosenFrom = async (db: Sql, companies: readonly number[]): Promise<SyncCompany[]> =>
  (await syncCompanies(db)).filter(({ id }) => companies.includes(id));
