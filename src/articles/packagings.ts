// The packagings in which an article can be ordered. `documents/rules/row-quantities.ts` says what a number of them makes of a row.
import { getCodiceDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ArticoliRow, ConfezioniRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { countsPackagings, isPacked, withUnit } from './rules/packaging.ts';

/** Whose packagings are wanted. */
export interface PackagingTerms {
  readonly customer: string | null;
  /** "ART" for the article's own packagings. Otherwise those for all articles are wanted. */
  readonly TRECONF: string;
  /** The movement that they must be for, if any. */
  readonly tp_art_conf: string;
}

/** The company's packagings that belong to no article. */
const general = sql`tp_conf = 'Generica'`;

/** The packagings of an article, as a statement: the default first, then the customer's own. */
export function packagings(article: string | Query, { customer, TRECONF, tp_art_conf }: PackagingTerms): Query {
  const movement = tp_art_conf ? sql`AND tp_um_mov = ${tp_art_conf}` : sql``;
  const own = sql`tp_conf = 'Specifica' AND id_articolo = ${article} AND ifnull(id_soggetto, 0) IN (0, '', CAST(${customer} AS INTEGER)) ${movement}`;
  return sql`
    SELECT * FROM confezioni WHERE cod_ditta = ${getCodiceDitta()} AND ${TRECONF.includes('ART') ? own : general}
    ORDER BY sn_default IS NOT 'S', ifnull(id_soggetto, 0) IN (0, ''), cod_conf`;
}

/** Reads the packagings of an article. */
export const idO_getDatiConfezioni = (db: Sql, article: string, terms: PackagingTerms): Promise<ConfezioniRow[]> => db.select(packagings(article, terms));

/** A packaging with the unit that it contains: the article's first or second. */
export interface OfferedPackaging extends ConfezioniRow { readonly um: 1 | 2 }

type Packed = Pick<ArticoliRow, 'tp_qta' | 'um_v' | 'um2_v' | 'um_a' | 'um2_a' | 'um_i' | 'um2_i'> & { readonly id_articolo: string; readonly cod_um?: string | null; readonly cod_conf?: string | null };

/**
 * The packagings in which a document can have an article. One for all articles is among them if the article already has it, for example because a catalogue
 * proposes it.
 */
export async function packagingsFor(db: Sql, { GUMIS, buyer: { customer }, TRECONF, tp_art_conf }: DocumentHeader, article: Packed): Promise<OfferedPackaging[]> {
  if (!countsPackagings(GUMIS) || !isPacked(article)) return [];
  const read = (TRECONF: string): Promise<ConfezioniRow[]> => idO_getDatiConfezioni(db, article.id_articolo, { customer, TRECONF, tp_art_conf });
  const isChosen = ({ cod_conf }: ConfezioniRow): boolean => cod_conf === article.cod_conf;
  const usual = await read(TRECONF);
  const others = article.cod_conf && !usual.some(isChosen) ? await read('') : [];
  return [...usual, ...others.filter(isChosen)].map((packaging) => withUnit(packaging, article, GUMIS));
}
