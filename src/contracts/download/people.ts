// The names of the owners and holders of quotas. Most of them are not in the user's address book.
import { asCode, asText, listOf, needed, recordOf } from '#base/reading.ts';
import { shared } from '#base/shared.ts';
import { idCat_download } from '#core/server/download.ts';
import { address } from '#core/server/request.ts';
import { readSent } from '#core/server/unreadable.ts';
import { idExt_readFileJson } from '#device/json-files.ts';

const file = 'Conthv/ana_rid.json';
/** The ids of customers with their names. */
const people = recordOf({ conthv: listOf(recordOf({ i: needed(asCode), r: asText })) });

const names = shared<ReadonlyMap<string, string> | undefined>(undefined);

/** The name of an owner or holder by the id of the customer. */
export const idContHlv_jsonAnagrafiche = (): ReadonlyMap<string, string> => names.value ?? new Map();

/** Reads the names. Without a file there are none. */
export async function idContHlv_caricaJsonAnagrafiche(): Promise<void> {
  if (names.value) return;
  const { conthv = [] } = readSent(people, await idExt_readFileJson(file).catch(() => undefined), file) ?? {};
  names.value = new Map(conthv.map(({ i, r = '' }) => [i, r]));
}

/** Downloads the names. The next screen that needs them reads them again. */
export async function downloadPeople(path: string): Promise<void> {
  if (!path) return;
  await idCat_download(address.value + path, file);
  names.value = undefined;
}
