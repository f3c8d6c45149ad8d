// The names of the owners and holders of quotas. Most of them are not in the user's address book.
import { shared } from '#base/shared.ts';
import { textOf, type CompanyRecord } from '#core/configuration/record.ts';
import { quotaPeople } from '#core/configuration/stored.ts';
import { idCat_download } from '#core/server/download.ts';
import { address } from '#core/server/request.ts';
import { idExt_readFileJson } from '#device/json-files.ts';

const file = 'Conthv/ana_rid.json';

const names = shared<ReadonlyMap<string, string> | undefined>(undefined);

/** The name of an owner or holder by the id of the customer. */
export const idContHlv_jsonAnagrafiche = (): ReadonlyMap<string, string> => names.value ?? new Map();

/** Reads the names. Without a file there are none. */
export async function idContHlv_caricaJsonAnagrafiche(): Promise<void> {
  if (names.value) return;
  const { conthv = [] } = await idExt_readFileJson<{ conthv?: readonly { i: string | number; r: string }[] }>(file).catch(() => ({ conthv: undefined }));
  names.value = new Map(conthv.map(({ i, r }) => [String(i), r]));
}

/** Downloads the names. The next screen that needs them reads them again. */
export async function downloadPeople(record: CompanyRecord): Promise<void> {
  const path = textOf(record, 'apt') || quotaPeople.value;
  if (!path) return;
  await idCat_download(address.value + path, file);
  names.value = undefined;
}
