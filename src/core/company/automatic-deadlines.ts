// Whether the full synchronisation downloads the deadlines, too.
import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import { replaceSettings } from '../settings.ts';
import { refreshCompany, setting } from './company.ts';

export const idSca_getScadAuto = (): boolean => setting('scad_auto') === 'S';

/** Changes this setting for all companies. */
export async function idSca_aggiornaSyncScadAuto(db: Sql, on: boolean): Promise<void> {
  await step('AG-AU-SC', replaceSettings(db, { scad_auto: on ? 'S' : 'N' }));
  await refreshCompany(db);
}
