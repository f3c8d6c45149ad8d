// Downloads what documents need to know of all companies: their types, VAT codes, payment terms, seasons, numbers and kinds of attachments.
import { storeTypes, typeRecords } from '#attachments/types.ts';
import { asCode, asNumber, jsonOf, listOf, needed, recordOf } from '#base/reading.ts';
import { stored } from '#base/shared.ts';
import { idRub_scriviSogRif, referenceCustomer } from '#contacts/reference-customers.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import { listsForFiles, type ListsForFiles } from '#core/configuration/record.ts';
import { raiseCounter } from '#core/counters.ts';
import { listFromServer } from '#core/server/calls.ts';
import { serverTime } from '#core/server/time.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { seasonsOf, type Season } from '../configuration.ts';

/** The time of the last download. */
export const lastGetInfoAzSync = stored('lastGetInfoAzSync', 0);

const companyInformation = recordOf({
  ...listsForFiles,
  sogrif: listOf(referenceCustomer, 'ids'),
  /** The last numbers that the server knows. */
  num: listOf(recordOf({ ies: needed(asCode), cod: needed(asCode), val: needed(asNumber) })),
  /** The kinds of attachments. Without the member there are none. */
  aree_doc: (sent, odd) => jsonOf(typeRecords)(sent || '[]', odd),
});

/** Adds the seasons that the server no longer lists, as it may do with last year's: there are still documents of them. */
async function withFormerSeasons({ idaz, vsgese }: ListsForFiles): Promise<string | undefined> {
  if (!vsgese) return undefined;
  const listed = JSON.parse(vsgese) as readonly Season[];
  const former = (await seasonsOf(idaz).catch(() => [])).filter(({ ide }) => !listed.some((season) => String(season.ide) === ide));
  return JSON.stringify([...listed, ...former.map((season) => ({ ...season, gone: 'S' }))]);
}

/** Downloads this for all companies of the user in one call. */
export async function idO_getInfoAz(db: Sql): Promise<void> {
  const companies = await listFromServer(db, 'res/mobile/RestMobile/getInfoAz', { idMobDev: deviceNumber.value }, 'addinfoaz', listOf(companyInformation, 'idaz'));
  for (const company of companies) {
    await writeReferenceFiles({ ...company, vsgese: await withFormerSeasons(company) });
    if (company.sogrif) await idRub_scriviSogRif(company.idaz, company.sogrif);
    for (const { ies, cod, val } of company.num ?? []) await raiseCounter(db, { company: company.idaz, code: cod, season: ies }, val);
    if (company.aree_doc) await storeTypes(db, 'DOCUM', company.idaz, company.aree_doc);
  }
  lastGetInfoAzSync.value = serverTime();
}
