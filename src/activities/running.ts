// The user's rows that run. They are kept on the device, so that every screen can show them.
import { stored } from '#base/shared.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { RunningActivityRow } from './records.ts';
import { att_chiamataAttivita, userId } from './server.ts';

/** A running row and the company that it belongs to. */
export type RunningRow = RunningActivityRow & { readonly ditta: number };

export const att_attivitaInCorso = stored<readonly RunningRow[] | null>('att_attivitaInCorso', null);

/** The row that runs in the current company. */
export const runningRow = (): RunningRow | undefined => att_attivitaInCorso.value?.find(({ ditta }) => ditta === getIdDitta());

export function att_setAttivitaInCorso(rows: readonly RunningActivityRow[]): void {
  att_attivitaInCorso.value = rows.length > 0 ? rows.map((row) => ({ ...row, ditta: getIdDitta() })) : null;
}

/** Asks the server what runs. If it doesn't answer, the last known rows stay. */
export async function att_aggiornaStatoAttivitaSosp(db: Sql): Promise<RunningRow | undefined> {
  att_setAttivitaInCorso(await att_chiamataAttivita<RunningActivityRow[]>(db, 'getAttivitaSosp', { id_ute: userId() }, 'sosp'));
  return runningRow();
}
