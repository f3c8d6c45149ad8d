import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { askForCases, storeCases } from '../download/cases.ts';
import { refreshSubject, subjectsOf } from '../download/subjects.ts';

/** Brings a case into line with the server, with its customer or prospect. The result is false if this is not possible now. */
export async function refreshCase(db: Sql, company: number, id: number): Promise<boolean> {
  if (!idDev_checkNetwork() || id < 0) return false;
  try {
    const delivery = await askForCases(db, company, [id]);
    await storeCases(db, delivery);
    for (const subject of subjectsOf(delivery.records)) await refreshSubject(db, company, subject).catch(console.warn);
    return true;
  } catch (error) {
    console.warn(error);
    return false;
  }
}
