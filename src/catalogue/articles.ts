// The lists of articles of the open catalogue.
import { filtered } from '#articles/list/sources.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { idCat_interrogaCatalogo } from '#articles/query/catalogue.ts';
import type { Sql } from '#database/database.ts';
import { documentHeader, idOrd_isDocInCorso } from '#documents/header.ts';
import type { Source } from '#ui/source.ts';
import type { Catalogue } from './current.ts';
import { priceContext } from './price-context.ts';

/** The articles of a node, or those of the whole catalogue. Without a document, a customer or a price list they have no prices to show. */
export function articlesIn(db: Sql, catalogue: Catalogue, node: number | undefined): Source<PricedArticle> {
  const document = idOrd_isDocInCorso() ? documentHeader.value : null;
  const hasPrices = Boolean(document ?? priceContext.value.customer ?? catalogue.list);
  return filtered(db, document, async (search) => {
    const articles = await idCat_interrogaCatalogo(db, { ...search, catalogue, node });
    return hasPrices ? articles : articles.map((article) => ({ ...article, VIPRZ: 'N' }));
  });
}
