// The customers whose terms new prospects take over. Each has a file: "Rubrica/SoggRif/<company>_<customer>.json".
import { priceList } from '#articles/price-lists.ts';
import { asCode, asId, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { safeName } from '#base/safe-name.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import { readSent } from '#core/server/unreadable.ts';
import { dataFolder } from '#device/files.ts';
import { idExt_readFileJson, idOrdWriteJSON } from '#device/json-files.ts';
import { termMembers } from './terms.ts';

/** A reference customer as the server sends it, with its code, name and price lists. */
export const referenceCustomer = recordOf({
  ids: needed(asId),
  infocom: needed(recordOf({ ...termMembers, codsog: asCode, rs1sog: asText })),
  listini: listOf(recordOf({ prog: asNumber, idl: needed(asId), dati: needed(priceList) }), 'idl'),
});
export type ReferenceCustomer = Read<typeof referenceCustomer>;

const folder = 'Rubrica/SoggRif';
const nameOf = (company: number, customer: string): string => `${company}_${safeName(customer)}`;

/** Replaces the reference customers of a company. */
export async function idRub_scriviSogRif(company: number, customers: readonly ReferenceCustomer[]): Promise<void> {
  for (const customer of customers) await idOrdWriteJSON(folder, nameOf(company, customer.ids), customer);
  const wanted = customers.map(({ ids }) => `${nameOf(company, ids)}.json`);
  const gone = (await dataFolder.list(folder)).filter(({ name }) => name.startsWith(`${company}_`) && !wanted.includes(name));
  for (const { name } of gone) await dataFolder.remove(`${folder}/${name}`);
}

/** The reference customers of the current company, the usual one first. One without a readable file is left out. */
export async function referenceCustomers(): Promise<ReferenceCustomer[]> {
  const ids = setting('SOGPR').split(',').map((id) => id.trim()).filter(Boolean);
  const found = await Promise.all(ids.map(async (id) => {
    const path = `${folder}/${nameOf(getIdDitta(), id)}.json`;
    return readSent(referenceCustomer, await idExt_readFileJson(path).catch(() => undefined), path); // earlier versions wrote the record as it came
  }));
  return found.filter((customer) => customer !== undefined);
}
