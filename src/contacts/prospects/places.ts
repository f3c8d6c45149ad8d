// The countries and provinces that the server knows.
import { asCode, asText, listOf, needed, recordOf, type Read, type Reader } from '#base/reading.ts';
import { readSent } from '#core/server/unreadable.ts';
import { idExt_readFileJson } from '#device/json-files.ts';

const country = recordOf({ iso: needed(asCode), des: needed(asText) });
export type Country = Read<typeof country>;

/** The code of a province begins with that of its country: "ITMI". */
const province = recordOf({ sigla: needed(asCode), des: needed(asText), sig_stato: asCode });
export type Province = Read<typeof province>;

/** Reads the places of a file, sorted by name. Without a readable file there are none. */
async function placesIn<P extends { readonly des: string }>(file: string, member: string, place: Reader<P>): Promise<P[]> {
  const path = `Rubrica/Anagrafica/${file}.json`;
  const content = await idExt_readFileJson<Record<string, unknown>>(path).catch(() => undefined);
  const places = readSent(listOf(place), content?.[member], path) ?? [];
  return places.toSorted((a, b) => a.des.localeCompare(b.des));
}

export const countries = (): Promise<Country[]> => placesIn('nazioni', 'nazioni', country);
export const provinces = (): Promise<Province[]> => placesIn('provincie', 'prov', province);
