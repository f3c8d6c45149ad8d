// Brings the cases of a company up to date.
import { step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { idImp_inviaPraticheArt } from '#installations/work/upload.ts';
import { ask } from '#ui/dialogs.ts';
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
  const refused = await step('Code: 3', sendCases(db, company), 'mob.Pra_SyncPraNonRiuscita');
  const work = await idImp_inviaPraticheArt(db, company).catch((error: Error) => [error.message]); // it waits for the next time
  const kept = await downloadCases(db, company, { since, subjects });
  const remarks = [[`${text('mob.Pra_SyncPraNonRiuscita')} (Code: 3)`, [...refused, ...work]], [text('mob.Pra_KeptUnsent'), kept]] as const;
  const told = remarks.filter(([, cases]) => cases.length > 0).map(([remark, cases]) => [remark, ...cases].join('<br>'));
  if (told.length > 0) void ask(text('mob.G_Attenzione'), told.join('<br><br>'));
}
