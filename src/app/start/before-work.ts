// Questions and work that must be done before the user can start.
import { effect } from '@preact/signals-core';
import { dayOf } from '#base/dates.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { today } from '#base/today.ts';
import { idL_getDitteConSyncAbilitata } from '#core/company/company.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { blockPerTabScm, importaAgenti, ios10notice } from '#database/flags.ts';
import { attempt } from '#ui/act.ts';
import { ask, idOrd_openConfirm } from '#ui/dialogs.ts';
import { drawn } from '#ui/drawn.ts';
import { masked } from '#ui/mask.ts';
import { isAtHome, open } from '#ui/stack.ts';

/** The time of the last daily synchronisation. */
const dailySync = stored('last_sync_tot', 0);

export async function settleBeforeWork(db: Sql): Promise<void> {
  if (importaAgenti.value.length > 0) await offerAgents(db);
  const companies = await idL_getDitteConSyncAbilitata(db); // the prices of others can't be downloaded
  if (companies.some(({ id_az_mrv }) => blockPerTabScm.value.includes(String(id_az_mrv)))) await ask(text('mob.G_Attenzione'), text('mob.Doc_MissingPrices'));
  if (ios10notice.value) await tellOfLastVersion();
  await settleDay(db);
}

async function settleDay(db: Sql): Promise<void> {
  const isDaily = await idExt_getValoreCfgPropByCodice(db, 'FOSYN') === 'S';
  if (isDaily && dayOf(dailySync.value) !== dayOf(Date.now())) await syncEverything(db);
}

/** Does the same for an app that is left open overnight, as soon as the user is on the first page. */
export function followDays(db: Sql): void {
  let settled = today.value;
  effect(() => {
    if (today.value === settled || !isAtHome.value) return;
    settled = today.value;
    void drawn().then(() => attempt(() => masked(text('mob.Load_Loading'), () => settleDay(db))));
  });
}

/** Offers to import the agents of the address book from files of older versions. A user who refuses is asked again at the next start. */
async function offerAgents(db: Sql): Promise<void> {
  const question = `${text('mob.G_ConsolidamentoDatiAgenti')}<br>${text('mob.G_ConsolidamentoDatiAgentiNota')}`;
  const isWanted = await idOrd_openConfirm(text('mob.G_Attenzione'), question);
  if (!isWanted) return;
  const { idRubr_trasfAgeDaJsonADB } = await import('../subsystems.ts');
  await attempt(() => masked(text('mob.Load_LoadingAgenti'), () => idRubr_trasfAgeDaJsonADB(db)));
}

async function tellOfLastVersion(): Promise<void> {
  const ok = text('mob.G_Ok');
  const answer = await ask(text('mob.G_Attenzione'), text('mob.G_UltimaVerCompIos10'), { again: ok, never: `${ok} (${text('mob.G_NonMostrarePiu')})` });
  if (answer === 'never') ios10notice.value = false;
}

/**
 * Synchronises everything, and tries again until it succeeds: the company doesn't allow work with yesterday's data. Meanwhile the user can open the settings,
 * because the server may have a new address.
 */
async function syncEverything(db: Sql): Promise<void> {
  const { idS_eseguiAziendeSyncAll } = await import('../subsystems.ts');
  await ask('', text('mob.G_SyncObbligatoria'));
  while (dayOf(dailySync.value) !== dayOf(Date.now())) {
    try {
      const companies = await idL_getDitteConSyncAbilitata(db);
      await idS_eseguiAziendeSyncAll(db, companies.map(({ id_az_mrv }) => id_az_mrv));
      dailySync.value = Date.now();
    } catch (error) {
      const reason = `${text('mob.G_ImpossibileCaricareDati')} (FSY 1 - ${(error as Error).message})`;
      if (await ask('', reason, { settings: text('mob.G_Sett'), again: text('mob.G_Riprova') }) === 'settings') await open('mainSettings');
    }
  }
}
