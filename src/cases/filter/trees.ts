import { asCode, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import type { FilterCondition } from './rules/filter.ts';

const classValue = recordOf({ id_cls: needed(asNumber), valore: asCode, descrizione: asText });
const classGroup = recordOf({ id_cls: asNumber, descrizione: needed(asText), items: listOf(classValue, 'id_cls') });
type ClassGroup = Read<typeof classGroup>;

/** A classification of the company's cases. */
export interface Classification { readonly number: 1 | 2; readonly title: string; readonly groups: readonly ClassGroup[] }

const groups = listOf(classGroup, 'id_cls', 'descrizione');
const trees = recordOf({ desc_cls1: asText, cls1: groups, desc_cls2: asText, cls2: groups });

/** Asks the server for the two classifications of a company. Those without values are left out. */
export async function idPra_caricaDatiFiltri(db: Sql, company: number): Promise<Classification[]> {
  const { risultato = {} } = await callServer(db, 'res/mobile/RestMobile/getDatiFiltri', { aziende: String(company) }, 'respratiche', recordOf({ risultato: trees }));
  const all = ([1, 2] as const).map((number) => ({ number, title: risultato[`desc_cls${number}`] ?? '', groups: risultato[`cls${number}`] ?? [] }));
  return all.filter(({ groups }) => groups.length > 0);
}

/** The values of a group as conditions of a filter. */
export const conditionsIn = (number: 1 | 2, { descrizione: group, items = [] }: ClassGroup): FilterCondition[] =>
  items.map(({ id_cls, valore = '', descrizione = valore }) => ({ id_cls, num_cls: number, valore, descrizione: `${group} / ${descrizione}` }));
