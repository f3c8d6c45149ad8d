// The user's rows that run. They are kept on the device, so that every screen can show them.
import { stored } from '#base/shared.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { activityRows, type ActivityRow } from './records.ts';
import { att_chiamataAttivita, userId } from './server.ts';

/** A running row and the company that it belongs to. */
export type RunningRow = ActivityRow & { readonly ditta: number };

const att_attivitaInCorso = stored<readonly RunningRow[] | null>('att_attivitaInCorso', null);

const runningRows = (): readonly RunningRow[] => (att_attivitaInCorso.value ?? []).filter(({ ditta }) => ditta === getIdDitta());

/** The row that runs in the current company. */
export const runningRow = (): RunningRow | undefined => runningRows()[0];

/** Whether a row that runs is the user's. The activities of an event are also those of colleagues. */
export const isOwn = (row: ActivityRow): boolean => runningRows().some(({ id_att_r }) => id_att_r === row.id_att_r);

function att_setAttivitaInCorso(rows: readonly RunningRow[]): void {
  att_attivitaInCorso.value = rows.length > 0 ? rows : null;
}

let [asked, shown] = [0, 0];

/** Asks the server what runs. If it doesn't answer, the last known rows stay. An answer that arrives after that to a later question changes nothing. */
export async function att_aggiornaStatoAttivitaSosp(db: Sql): Promise<RunningRow | undefined> {
  const [question, ditta] = [++asked, getIdDitta()];
  const listed = await att_chiamataAttivita(db, 'getAttivitaSosp', { id_ute: userId() }, activityRows) ?? [];
  const rows = listed.filter(({ dt_ini }) => dt_ini); // without a start nothing runs
  if (question > shown) {
    shown = question;
    const ofOthers = (att_attivitaInCorso.value ?? []).filter((row) => row.ditta !== ditta); // they still run when the user comes back to their company
    att_setAttivitaInCorso([...ofOthers, ...rows.map((row) => ({ ...row, ditta }))]);
  }
  return runningRow();
}

/** Notes that a row has ended. */
export const forgetRunning = (ended: number): void => att_setAttivitaInCorso((att_attivitaInCorso.value ?? []).filter(({ id_att_r }) => id_att_r !== ended));
