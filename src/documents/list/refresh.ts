import { syncCompanyArea } from '#core/area.ts';
import { getIdDitta } from '#core/company/company.ts';
import { idS_eseguiDocumentiSync } from '#core/configuration/download.ts';
import { synchronising } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import { documentArea } from '../exchange/area.ts';

/** Synchronises the documents of the current company when the user asks for it. */
export const syncAllDoc = (db: Sql): Promise<void> => synchronising(db, async () => {
  await idS_eseguiDocumentiSync(db);
  await documentArea.before!(db, [getIdDitta()]);
  await syncCompanyArea(db, documentArea, getIdDitta());
});
