import { either, every, oneOf, sql, type Query } from '#database/sql.ts';
import { holds } from '#database/text-search.ts';
import { getIdDitta } from '../company/company.ts';

/** The value that an object must have for a class. With the code alone any value will do. */
export interface ClassFilter {
  readonly cod: string;
  /** "T", "V" and "M" are lists of codes, "C" is a text, "N" a number, "D" a time. */
  readonly tipo: 'T' | 'V' | 'M' | 'C' | 'N' | 'D';
  /** One of these codes, or a text that contains one of these. */
  readonly val?: string | readonly string[];
  /** The lowest number or time. */
  readonly DA?: number | undefined;
  /** The highest number or time. */
  readonly A?: number | undefined;
}

/** Sets the filter of a class, in place of the one before. A filter without a value is removed. */
export const withFilter = (filters: readonly ClassFilter[], next: ClassFilter): ClassFilter[] =>
  [...filters.filter(({ cod }) => cod !== next.cod), ...(String(next.val ?? '').trim() || next.DA !== undefined || next.A !== undefined ? [next] : [])];

/**
 * The ids of the current company's articles or subjects that pass all filters, as a part of another query. Without a filter the result is undefined:
 * `const ids = idExt_getArticoliPerClsFiltro('art', filters)`, then ``ids ? sql`AND id_articolo IN (${ids})` : sql`` ``.
 */
export function idExt_getArticoliPerClsFiltro(area: 'art' | 'sog', filters: readonly ClassFilter[]): Query | undefined {
  const [first, ...others] = filters.map((filter) => sql`
    SELECT id_oggetto FROM attributi WHERE area = ${area} AND id_az_mrv = ${getIdDitta()} AND cod_cls = ${filter.cod} AND ${conditionsOf(filter)}`);
  return first && others.reduce((all, query) => sql`${all} INTERSECT ${query}`, first);
}

function conditionsOf({ tipo, val, DA: from, A: to }: ClassFilter): Query {
  const values = [val || []].flat();
  const column = tipo === 'D' ? sql`descrizione_d` : sql`descrizione_n`;
  return every([
    values.length > 0 && (tipo === 'C' ? either(values.map((value) => holds(sql`codice`, value))) : sql`codice IN ${oneOf(values)}`),
    from !== undefined && sql`${column} >= ${from}`,
    to !== undefined && sql`${column} <= ${to}`,
  ]);
}
