// Synchronises what is needed to draw up contracts: the configuration, the forms, and the catalogue of quotas.
import { Failure, step } from '#base/failure.ts';
import { parseJson } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { refreshCompany } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { quotaCatalogue, quotaPeople } from '#core/configuration/stored.ts';
import { pageAt } from '#core/server/download.ts';
import { address } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { idAggContr_checkDbVer } from '../schema/upgrade.ts';
import { importCatalogue } from './catalogue.ts';
import { downloadForms, storeConfiguration } from './configuration.ts';
import { downloadPeople } from './people.ts';

/** Downloads everything for a company. After a catalogue that contains changes only, the time of the last synchronisation stays as it was. */
export async function idContHlv_syncDatiContratti(db: Sql, company: number): Promise<void | 'again'> {
  await idAggContr_checkDbVer(db);
  const record = (await step('ContrSync', idS_getDitteUtente(db, 'conthv'))).find(({ idaz }) => idaz === company);
  if (!record) throw new Failure(text('mob.G_NessunDatoRicevuto')); // the server refuses this company, or no longer lists it
  const { sent, texts: { fpt = quotaCatalogue.value, apt = quotaPeople.value } } = record;
  const configuration = await step('ContrSync', storeConfiguration(db, company, sent));
  await refreshCompany(db);
  const files = Promise.all([downloadForms(configuration), downloadPeople(apt)]);
  files.catch(() => {}); // is told at the end, so that a missing form doesn't keep the catalogue away
  const outcome = await step('COD1', importCatalogue(db, company, await jsonAt(address.value + fpt)));
  await files;
  return outcome;
}

const jsonAt = (url: string): Promise<unknown> => pageAt(url).then((page) => parseJson(page))
  .catch((error: Error) => { throw new Failure(text('mob.G_ImpossibileCaricareDatiRitenta'), { cause: error }); });
