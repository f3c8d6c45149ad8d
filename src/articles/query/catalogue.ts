// The articles of a catalogue, for a customer or for everybody.
import type { Catalogue } from '#catalogue/catalogue.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import type { PriceContext, PricedArticle } from '../priced-article.ts';
import { priced } from './priced.ts';
import { page, wanted, type Search } from './search.ts';
import { customerListPrice, lastSale, listPrice, ownPrice, priceDate, type Valid } from './sources.ts';

export interface CatalogueSearch extends Search {
  readonly catalogue: Pick<Catalogue, 'root' | 'buyer' | 'date'>;
  /** One of its nodes. Without it the articles of all nodes are found. */
  readonly node?: number | undefined;
  /** The document for which it is opened. */
  readonly document: PriceContext | null;
}

/** Reads a page of a catalogue. */
export function idCat_interrogaCatalogo(db: Sql, { catalogue, node, document, ...search }: CatalogueSearch): Promise<PricedArticle[]> {
  const { buyer } = catalogue;
  const date = document ? priceDate(document) : catalogue.date || Date.now();
  const isIn = node === undefined
    ? sql`EXISTS (SELECT 1 FROM catalogo_art c WHERE c.id_padre = ${catalogue.root} AND c.id_articolo = a.id_articolo)`
    : sql`a.id_articolo IN (SELECT id_articolo FROM catalogo_art WHERE id_catalogo = ${node} AND id_padre = ${catalogue.root})`;
  return priced(db, {
    buyer, document, date,
    page: sql`SELECT a.id FROM articoli a WHERE ${wanted(search, document)} AND ${isIn} ${page(search)}`,
    prices: sources(document?.listDoc ?? null, { buyer, date }),
    sale: lastSale(buyer, document?.AHUPV), // of any age
    terms: { presentDiscounts: true },
    generalPackagings: true,
  });
}

/** For a customer without a price list that of the document counts more than prices of its own. */
function sources(listOfDocument: string | null, valid: Valid): Query[] {
  const { customer, list } = valid.buyer;
  if (!customer) return [listPrice(list, valid)];
  const [own, ofDocument] = [ownPrice(valid), listPrice(listOfDocument, valid)];
  return list ? [own, ofDocument, customerListPrice(valid)] : [ofDocument, own];
}
