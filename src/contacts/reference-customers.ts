// The customers whose terms new prospects take over. Each has a file: "Rubrica/SoggRif/<company>_<customer>.json".
import type { PriceList } from '#articles/price-lists.ts';
import { safeName } from '#base/safe-name.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import { dataFolder } from '#device/files.ts';
import { idExt_readFileJson, idOrdWriteJSON } from '#device/json-files.ts';
import type { CommercialInfo } from './terms.ts';

/** A reference customer as the server sends it, with its code, name and price lists. */
export interface ReferenceCustomer {
  readonly ids: string | number;
  readonly infocom: CommercialInfo & { readonly codsog?: string; readonly rs1sog?: string };
  readonly listini?: readonly { readonly prog: number; readonly idl: string | number; readonly dati: PriceList }[];
}

const folder = 'Rubrica/SoggRif';
const nameOf = (company: number, customer: string | number): string => `${company}_${safeName(String(customer))}`;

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
  const found = await Promise.all(ids.map((id) =>
    idExt_readFileJson<ReferenceCustomer>(`${folder}/${nameOf(getIdDitta(), id)}.json`).catch(() => undefined)));
  return found.filter((customer) => customer !== undefined);
}
