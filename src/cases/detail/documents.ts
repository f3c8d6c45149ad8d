/*
 * Awaits its steps one by one, so a failure ends the run before the documents are fetched; the
 * case and the waiting work go first.
 */
import { idS_eseguiDocumentiSync } from '#core/configuration/download.ts';
import { getJsonLastSyncroDate } from '#core/last-sync.ts';
import { safelyBefore } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { downloadDocuments } from '#documents/exchange/download.ts';
import { idO_getInfoAz } from '#documents/exchange/information.ts';
import { sendWaitingWork } from '#installations/work/upload.ts';
import type { CaseListRow } from '../case.ts';
import { askForCases, storeCases } from '../download/cases.ts';

/** Brings the documents of a case up to date. The case itself says which ones it has. */
export async function idPra_getPraticheDoc(db: Sql, { id_pratica_t: id, id_ditta }: CaseListRow): Promise<void> {
  const company = id_ditta!;
  await storeCases(db, await askForCases(db, company, [id]));
  await sendWaitingWork(db, company, sql`id_pratica_t = ${id}`);
  await idS_eseguiDocumentiSync(db);
  await idO_getInfoAz(db);
  // The time is kept for each company, under a key such as 3|_DOCU for company 3. Without one,
  // last is 0 and since stays undefined, so the download has no lower limit in time.
  const last = Number(getJsonLastSyncroDate()[`${company}|_DOCU`] ?? 0);
  await downloadDocuments(db, { company, idCase: id, since: last ? safelyBefore(last) : undefined });
}
