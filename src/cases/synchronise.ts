// Brings the cases of a company up to date.
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { idExt_isAppAttiva } from '#core/settings.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import { completeSeasons } from '#installations/work/season.ts';
import { idImp_inviaPraticheArt } from '#installations/work/upload.ts';
import { ask, idS_mostraMessaggio } from '#ui/dialogs.ts';
import { downloadCases } from './download/run.ts';
import { idPra_getCfgPraticheManut } from './settings.ts';
import { sendCases } from './upload/send.ts';

interface Wanted {
  /** Without this time everything is downloaded. */
  readonly since?: number | undefined;
  /** Whether to download the customers and prospects of the cases, too. */
  readonly subjects?: boolean;
}

/** Sends what the user has done to the cases of a company, and downloads what has changed. At the end the user is told what the server has refused. */
export async function idPra_syncPratiche(db: Sql, company: number, { since, subjects = true }: Wanted = {}): Promise<void> {
  await idPra_getCfgPraticheManut(db, company).catch(console.warn); // the old settings do for now
  if (await idExt_isAppAttiva(db, company, '_APPC')) await completeSeasons(db, company).catch(console.warn);
  const refused = await sendCases(db, company);
  const work = await idImp_inviaPraticheArt(db, company).catch((error: Error) => [error.message]); // it waits for the next time
  const kept = await downloadCases(db, company, { since, subjects });
  tellAbout({
    [`${text('mob.Pra_SyncPraNonRiuscita')} (Code: 3)`]: refused.cases,
    [`${text('mob.Pra_SyncPraNonRiuscita')} (Code: 4)`]: refused.notes,
    [text('mob.Imp_ImpSyncRicambio')]: work,
    [text('mob.Pra_KeptUnsent')]: kept,
  });
}

/** What was told last. */
const lastTold = shared('');

/** Shows remarks, each with the things that it is about. A synchronisation behind a page doesn't interrupt the user, and says the same only once. */
function tellAbout(remarks: Readonly<Record<string, readonly string[]>>): void {
  const told = Object.entries(remarks).filter(([, things]) => things.length > 0).map(([remark, things]) => [remark, ...things].join('<br>')).join('<br><br>');
  if (told && getSyncRunning()) void ask(text('mob.G_Attenzione'), told);
  else if (told && told !== lastTold.value) void idS_mostraMessaggio(told, 5000);
  lastTold.value = told;
}
