// The lists of articles for the document in progress, narrowed by search and filter.
import { idExt_getArticoliPerClsFiltro } from '#core/classes/filter.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { documentHeader, type DocumentHeader } from '#documents/header.ts';
import type { Source } from '#ui/source.ts';
import { idArt_syncImgPunt } from '../pictures/online.ts';
import type { Ordered, Packaging, PricedArticle } from '../priced-article.ts';
import { ordered } from '../query/columns.ts';
import { idArt_estrazioneArticoli, type ArticleSearch } from '../query/list.ts';
import { tables } from '../query/priced.ts';
import { idA_elaboraArticoliRecenti } from '../query/recent.ts';
import { withNewestStock } from '../stock/online.ts';
import { filter, searchText } from './filter.ts';

export const keyOf = ({ id_articolo }: PricedArticle): string => id_articolo;

export const allArticles = (db: Sql): Source<PricedArticle> => found(db, (search) => idArt_estrazioneArticoli(db, search));

/** What the customer bought in the last days. */
export const recentArticles = (db: Sql, days: number): Source<PricedArticle> => found(db, (search) => idA_elaboraArticoliRecenti(db, { ...search, days }));

type Search = ArticleSearch & { readonly document: DocumentHeader };

function found(db: Sql, read: (search: Search) => Promise<PricedArticle[]>): Source<PricedArticle> {
  const { onlyAvailable, promotion, classes } = filter.value;
  const search = {
    document: documentHeader.value!, search: searchText.value, ids: idExt_getArticoliPerClsFiltro('art', classes), promotion: promotion === 'S',
  };
  return withNewestStock(db, {
    tables,
    details: {
      tables: ['documenti_r'],
      async changed(shown) {
        const ids = await articlesChanged(db, search.document.id_app, shown);
        return ids.length ? read({ ...search, ids: sql`SELECT value FROM ${oneOf(ids)}`, limit: ids.length }) : [];
      },
    },
    async page(offset, limit, onlyAvailable) {
      const articles = await read({ ...search, onlyAvailable, offset, limit });
      if (setting('IMONL') === 'S' && idDev_checkNetwork()) void idArt_syncImgPunt(db, articles); // they are there then when an article is opened
      return articles;
    },
  }, search.document, onlyAvailable === 'S');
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
