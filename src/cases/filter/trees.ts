import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import type { FilterCondition } from './rules/filter.ts';

/** A group of values, or a value of a classification. */
interface ClassificationNode {
  readonly descrizione: string;
  /** The values of a group. */
  readonly items?: readonly ClassificationNode[];
  readonly id_cls?: number;
  readonly valore?: string;
}

/** A classification of the company's cases. */
export interface Classification { readonly number: 1 | 2; readonly title: string; readonly groups: readonly ClassificationNode[] }

/** The titles and groups as the server sends them. */
type Trees = Readonly<Record<'desc_cls1' | 'desc_cls2', string> & Record<'cls1' | 'cls2', readonly ClassificationNode[]>>;

/** Asks the server for the two classifications of a company. Those without values are left out. */
export async function idPra_caricaDatiFiltri(db: Sql, company: number): Promise<Classification[]> {
  const { risultato = {} } = await callServer<{ risultato: Partial<Trees> }>(db, 'res/mobile/RestMobile/getDatiFiltri', { aziende: String(company) }, 'respratiche');
  const all = ([1, 2] as const).map((number) => ({ number, title: risultato[`desc_cls${number}`] ?? '', groups: risultato[`cls${number}`] ?? [] }));
  return all.filter(({ groups }) => groups.length > 0);
}

/** The values of a group as conditions of a filter. */
export const conditionsIn = (number: 1 | 2, { descrizione: group, items = [] }: ClassificationNode): FilterCondition[] =>
  items.map(({ id_cls, valore, descrizione }) => ({ id_cls: Number(id_cls), num_cls: number, valore: String(valore ?? ''), descrizione: `${group} / ${descrizione}` }));
