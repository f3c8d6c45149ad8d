// The lists of articles, narrowed by search and filter.
import { idExt_getArticoliPerClsFiltro } from '#core/classes/filter.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { pageOf, type Source } from '#ui/source.ts';
import { idArt_syncImgPunt } from '../pictures/online.ts';
import type { Ordered, Packaging, PricedArticle } from '../priced-article.ts';
import { ordered } from '../query/columns.ts';
import { idArt_estrazioneArticoli } from '../query/list.ts';
import { tables } from '../query/priced.ts';
import { idA_elaboraArticoliRecenti } from '../query/recent.ts';
import type { Search } from '../query/search.ts';
import { withNewestStock } from '../stock/online.ts';
import type { Narrowing } from './filter.ts';

export const keyOf = ({ id_articolo }: PricedArticle): string => id_articolo;

export const allArticles = (db: Sql, document: DocumentHeader, narrowing: Narrowing): Source<PricedArticle> =>
  filtered(db, { document, narrowing }, (search) => idArt_estrazioneArticoli(db, search));

/** What the customer of a document bought in the last days. */
export const recentArticles = (db: Sql, document: DocumentHeader, { days, ...narrowing }: Narrowing & { readonly days: number }): Source<PricedArticle> =>
  filtered(db, { document, narrowing }, (search) => idA_elaboraArticoliRecenti(db, { ...search, days }));

interface Wanted<D> { readonly document: D; readonly narrowing: Narrowing }
interface Filtered<D> extends Search { readonly document: D; readonly promotion: boolean }

/** The articles that `read` finds with the present filter of a page. They follow the document that they are for. */
export function filtered<D extends DocumentHeader | null>(
  db: Sql, { document, narrowing: { filter, typed } }: Wanted<D>, read: (search: Filtered<D>) => Promise<PricedArticle[]>,
): Source<PricedArticle> {
  const { onlyAvailable, promotion, classes } = filter.value;
  const search = { document, search: typed.value, ids: idExt_getArticoliPerClsFiltro('art', classes), promotion: promotion === 'S' };
  const source = withNewestStock(db, {
    tables,
    details: document ? {
      tables: ['documenti_r'],
      async changed(shown) {
        const ids = await articlesChanged(db, document.id_app, shown);
        return ids.length ? read({ ...search, ids: sql`SELECT value FROM ${oneOf(ids)}`, limit: ids.length }) : [];
      },
    } : undefined,
    page: (offset, limit, onlyAvailable) => read({ ...search, onlyAvailable, offset, limit }),
  }, document, onlyAvailable === 'S');
  return setting('IMONL') === 'S' ? withPictures(db, source) : source;
}

/** Downloads the pictures of the articles that are listed. */
function withPictures(db: Sql, source: Source<PricedArticle>): Source<PricedArticle> {
  const asked = new Set<string>();
  return {
    ...source,
    async page(...part) {
      const page = await pageOf(source, ...part);
      const others = page.records.filter(({ id_articolo }) => !asked.has(id_articolo)); // a new picture changes its article, and then the list is read again
      if (others.length === 0 || !idDev_checkNetwork()) return page;
      for (const { id_articolo } of others) asked.add(id_articolo);
      void idArt_syncImgPunt(db, others);
      return page;
    },
  };
}

/** The shown articles of which the document no longer has what the list says. */
async function articlesChanged(db: Sql, document: number | null, shown: readonly PricedArticle[]): Promise<string[]> {
  const rows = await db.select<Row>(sql`SELECT * FROM ${ordered(document)}`);
  const now = new Map(rows.map((row) => [row.id_articolo, textOf(row)]));
  return shown.filter((article) => (article.nr_righe ? textOf(article) : undefined) !== now.get(article.id_articolo)).map(keyOf);
}

type Row = Ordered & Partial<Packaging> & Pick<PricedArticle, 'id_articolo'>;

/** Packagings matter only for a single row: otherwise the list says which one is proposed. */
const textOf = ({ nr_righe, qta, qt2, cod_conf, qta_base }: Row): string => JSON.stringify([nr_righe, qta, qt2, nr_righe === 1 && [cod_conf ?? null, qta_base ?? null]]);
