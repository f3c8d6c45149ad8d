// The lists of articles of a catalogue.
import type { Narrowing } from '#articles/list/filter.ts';
import { filtered } from '#articles/list/sources.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { idCat_interrogaCatalogo } from '#articles/query/catalogue.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentHeader } from '#documents/header.ts';
import type { Source } from '#ui/source.ts';
import type { Catalogue } from './catalogue.ts';

interface Wanted {
  readonly catalogue: Catalogue;
  /** Without a node the articles of the whole catalogue are listed. */
  readonly node: number | undefined;
  /** The document that they are for. */
  readonly document: DocumentHeader | null;
  readonly narrowing: Narrowing;
}

/** The articles of a catalogue that pass a filter. Without a document, a customer or a price list they have no prices to show. */
export function articlesIn(db: Sql, { catalogue, node, document, narrowing }: Wanted): Source<PricedArticle> {
  const { buyer } = catalogue;
  const hasPrices = Boolean(document ?? buyer.customer ?? buyer.list);
  return filtered(db, { document, narrowing }, async (search) => {
    const articles = await idCat_interrogaCatalogo(db, { ...search, catalogue, node });
    return articles.map((article) => ({ ...article, catalogue, ...!hasPrices && { VIPRZ: 'N' } }));
  });
}
