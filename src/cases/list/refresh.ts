// Synchronises the cases of a company while the user works with them.
import { shared } from '#base/shared.ts';
import { syncCompanyArea } from '#core/area.ts';
import { getIdDitta } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { toldEnough } from '#core/newer-app.ts';
import { getSyncRunning, synchronising } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { reason } from '#ui/act.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { idPra_syncPratiche } from '../synchronise.ts';

/** The synchronisation under way, which everybody joins who asks for another one. */
const running = shared<Promise<void> | undefined>(undefined);

export const isRefreshing = (): boolean => running.value !== undefined;

/** Brings the cases of a company up to date, with `subjects` also the customers and prospects. Without a connection, or during another synchronisation, they stay as they are. */
export async function refreshCases(db: Sql, subjects: boolean, company = getIdDitta()): Promise<void> {
  if (!running.value && (getSyncRunning() || !idDev_checkNetwork())) return;
  running.value ??= synchronising(() => synchronise(db, subjects, company), true)
    .catch((error: Error) => idS_mostraMessaggio(reason(error), 5000))
    .finally(() => { running.value = undefined; });
  await running.value;
}

async function synchronise(db: Sql, subjects: boolean, company: number): Promise<void> {
  toldEnough.value = 'S'; // nobody asked for this, so it asks nothing
  await idS_getDitteUtente(db, 'pra');
  await syncCompanyArea(db, { code: '_PRCR', run: (db, company, since) => idPra_syncPratiche(db, company, { since, subjects }) }, company);
}
