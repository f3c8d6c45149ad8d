// Synchronises the cases of a company while the user works with them.
import { shared } from '#base/shared.ts';
import { syncCompanyArea } from '#core/area.ts';
import { getIdDitta } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { toldEnough } from '#core/newer-app.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { reason } from '#ui/act.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { idPra_syncPratiche } from '../synchronise.ts';

/** The synchronisations under way, by their companies. Everybody joins them who asks for another one of the same company. */
const running = shared<ReadonlyMap<number, Promise<void>>>(new Map());

export const isRefreshing = (): boolean => running.value.size > 0;

/**
 * Brings the cases of a company up to date while the user goes on working, with `subjects` also the customers and prospects. Without a connection, or during
 * a synchronisation that the user waits for, they stay as they are.
 */
export async function refreshCases(db: Sql, subjects: boolean, company = getIdDitta()): Promise<void> {
  const known = running.value.get(company);
  if (known) return known;
  if (getSyncRunning() || !idDev_checkNetwork()) return;
  const refresh = synchronise(db, subjects, company)
    .catch((error: Error) => idS_mostraMessaggio(reason(error), 5000))
    .finally(() => { running.value = new Map([...running.value].filter(([id]) => id !== company)); });
  running.value = new Map([...running.value, [company, refresh]]);
  await refresh;
}

async function synchronise(db: Sql, subjects: boolean, company: number): Promise<void> {
  toldEnough.value = 'S'; // nobody asked for this, so it asks nothing
  await idS_getDitteUtente(db, 'pra');
  await syncCompanyArea(db, { code: '_PRCR', run: (db, company, since) => idPra_syncPratiche(db, company, { since, subjects }) }, company);
}
