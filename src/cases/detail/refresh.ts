import { refusalOf } from '#core/server/refusal.ts';
import { idExt_isAppAttiva } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { downloadAgreements } from '#documents/exchange/download.ts';
import { sendWaitingWork } from '#installations/work/upload.ts';
import { currentId } from '../current-id.ts';
import { askForCases, storeCases } from '../download/cases.ts';
import type { CaseRecord } from '../download/record.ts';
import { refreshSubject, subjectsOf } from '../download/subjects.ts';
import { sendCase } from '../upload/send.ts';
import { Undecided } from '../upload/sent-cases.ts';

export interface Refreshed {
  /** Whether the case is now as on the server. */
  readonly online: boolean;
  /** Why the server has refused something. */
  readonly refusal?: string;
  /** The cases of the server that a new one may be. */
  readonly candidates?: readonly CaseRecord[];
}

/** Brings a case into line with the server: sends what was done to it, and downloads it with its customer or prospect. */
export async function refreshCase(db: Sql, company: number, id: number): Promise<Refreshed> {
  if (!idDev_checkNetwork()) return { online: false };
  try {
    const now = currentId(await sendCase(db, id)); // a synchronisation may have sent it first
    const delivery = await askForCases(db, company, [now]);
    await storeCases(db, delivery);
    await sendWaitingWork(db, company, sql`id_pratica_t = ${now}`);
    for (const subject of subjectsOf(delivery.records)) await refreshSubject(db, company, subject).catch(console.warn); // the stored one does for now
    // Without documents nothing would bring the changes of an agreement.
    if (await idExt_isAppAttiva(db, company, '_DOCU', '_SURF')) await downloadAgreements(db, company, now).catch(console.warn);
    return { online: true };
  } catch (error) {
    console.warn(error);
    const refusal = refusalOf(error);
    return { online: false, ...(refusal && { refusal }), ...(error instanceof Undecided && { candidates: error.candidates }) };
  }
}
