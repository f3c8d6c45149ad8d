// The countries and provinces that the server knows.
import { idExt_readFileJson } from '#device/json-files.ts';

interface Place { readonly des: string }
export interface Country extends Place { readonly iso: string }
/** The code of a province begins with that of its country: "ITMI". */
export interface Province extends Place { readonly sigla: string; readonly sig_stato: string }

/** Reads the places of a file, sorted by name. Without a readable file there are none. */
async function placesIn<P extends Place>(file: string, member: string): Promise<P[]> {
  const content = await idExt_readFileJson<Record<string, P[] | undefined>>(`Rubrica/Anagrafica/${file}.json`).catch(() => undefined);
  return (content?.[member] ?? []).toSorted((a, b) => a.des.localeCompare(b.des));
}

export const countries = (): Promise<Country[]> => placesIn('nazioni', 'nazioni');
export const provinces = (): Promise<Province[]> => placesIn('provincie', 'prov');
