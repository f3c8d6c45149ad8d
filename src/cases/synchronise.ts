// Brings the cases of a company up to date.
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { ask } from '#ui/dialogs.ts';
import { downloadCases } from './download/run.ts';
import { idPra_getCfgPraticheManut } from './settings.ts';

interface Wanted {
  /** Without this time everything is downloaded. */
  readonly since?: number | undefined;
  /** Whether to download the customers and prospects of the cases, too. */
  readonly subjects?: boolean;
}

/** Synchronises the cases of a company. The user is told at the end which of them need attention. */
export async function idPra_syncPratiche(db: Sql, company: number, { since, subjects = true }: Wanted = {}): Promise<void> {
  await idPra_getCfgPraticheManut(db, company).catch(console.warn); // the old settings do for now
  const kept = await downloadCases(db, company, { since, subjects });
  if (kept.length > 0) void ask(text('mob.G_Attenzione'), [text('mob.Pra_KeptUnsent'), ...kept].join('<br>'));
}
