// Downloads what documents need to know of all companies: their types, VAT codes, payment terms, seasons, numbers and kinds of attachments.
import { storeTypes, type TypeRecord } from '#attachments/types.ts';
import { stored } from '#base/shared.ts';
import { idRub_scriviSogRif, type ReferenceCustomer } from '#contacts/reference-customers.ts';
import { isJson, writeReferenceFiles } from '#core/configuration/files.ts';
import type { CompanyRecord } from '#core/configuration/record.ts';
import { raiseCounter } from '#core/counters.ts';
import { listFromServer } from '#core/server/calls.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';

/** The time of the last download. */
export const lastGetInfoAzSync = stored('lastGetInfoAzSync', 0);

interface CompanyInformation extends CompanyRecord {
  readonly sogrif?: readonly ReferenceCustomer[] | null;
  /** The last numbers that the server knows. */
  readonly num?: readonly { readonly ies: string | number; readonly cod: string; readonly val: string | number }[] | null;
  /** The kinds of attachments, as JSON text. */
  readonly aree_doc?: string | null;
}

/** Downloads this for all companies of the user in one call. */
export async function idO_getInfoAz(db: Sql): Promise<void> {
  const companies = await listFromServer<CompanyInformation>(db, 'res/mobile/RestMobile/getInfoAz', { idMobDev: deviceNumber.value }, 'addinfoaz');
  for (const company of companies) {
    await writeReferenceFiles(company);
    if (company.sogrif) await idRub_scriviSogRif(company.idaz, company.sogrif);
    for (const { ies, cod, val } of company.num ?? []) await raiseCounter(db, { company: company.idaz, code: cod, season: ies }, Number(val));
  }
  const types = companies.at(-1)?.aree_doc || '[]'; // they are the same for all companies, and the last answer counts
  if (companies.length > 0 && isJson(types)) await storeTypes(db, 'DOCUM', JSON.parse(types) as TypeRecord[]);
  lastGetInfoAzSync.value = Date.now();
}
