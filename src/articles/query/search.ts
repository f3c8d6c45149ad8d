// What the lists of articles have in common: what can be searched for, and the order. The parts of statements read the article as `a`.
import { getIdDitta, setting } from '#core/company/company.ts';
import { hasSeasonalColours } from '#core/company/selling.ts';
import { sql, type Query } from '#database/sql.ts';
import { holds } from '#database/text-search.ts';
import type { PriceContext } from '../priced-article.ts';
import { isAvailable } from './stock.ts';

export interface Search {
  /** A part of the code or of the name. */
  readonly search?: string;
  /** Only articles with these ids: those that pass the filter of classes, or `sql`${id}`` for a single one. */
  readonly ids?: Query | undefined;
  /** Whether only articles are wanted that are available according to the stored stock. */
  readonly onlyAvailable?: boolean;
  readonly offset?: number;
  readonly limit?: number;
}

/** The condition for the current company's articles that are searched for. */
export function wanted({ search = '', ids, onlyAvailable }: Search, document: PriceContext | null): Query {
  return sql`a.id_az_mrv = ${getIdDitta()} AND a.visibile_sn = 'S' AND ${holds(sql`a.cod_art || ' ' || a.descr_art`, search)}
    ${ids ? sql`AND a.id_articolo IN (${ids})` : sql``}
    ${onlyAvailable ? sql`AND ${isAvailable(document)}` : sql``}`;
}

/** In some companies an article can only be ordered in the seasons of its colours. */
export const inSeason = ({ cod_ese_stag }: PriceContext): Query => (hasSeasonalColours() ? sql`EXISTS (
  SELECT 1 FROM art_colori c WHERE c.id_articolo = a.id_articolo AND c.id_az_mrv = a.id_az_mrv AND c.cod_esercizio = ${cod_ese_stag})` : sql`TRUE`);

export const order = (): Query => sql`ORDER BY ${setting('RIARO') === 'C' ? sql`a.cod_art` : sql`a.descr_art`}, a.id_articolo`;

/** The end of a statement that selects the articles of a page. */
export const page = ({ offset = 0, limit = 30 }: Search): Query => sql`${order()} LIMIT ${limit} OFFSET ${offset}`;
