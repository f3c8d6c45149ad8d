import { setting } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { installationRecord, type InstallationRecord } from './record.ts';

/** Asks the server for the installation of a case, and for the work on it. */
export const idPra_getImpiantoPraticaOnline = (db: Sql, company: number, id: number): Promise<InstallationRecord> =>
  callServer(db, 'res/mobile/Impianti/getImpiantoByIdPratica', { aziende: company, id_pra: id, id_lingua: setting('LANGD') || 'IT' }, 'pra_imp', installationRecord);
