// The articles of a catalogue, for a customer or for everybody.
import { priceContext } from '#catalogue/price-context.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import type { PriceContext, PricedArticle } from '../priced-article.ts';
import { order, priced, shown } from './priced.ts';
import { customerListPrice, lastSale, listPrice, ownPrice, priceDate } from './sources.ts';
import { isAvailable } from './stock.ts';

/** An open catalogue. */
export interface OpenCatalogue {
  /** Its root node. */
  readonly root: number;
  /** Its price list, which counts as long as no customer is known. */
  readonly list: string | null;
  /** The time when prices must be valid; now, if there is none. */
  readonly date: number | null;
}

export interface CatalogueSearch {
  readonly catalogue: OpenCatalogue;
  /** One of its nodes. Without it the articles of all nodes are found. */
  readonly node?: number | undefined;
  /** The document in progress, while one is open. */
  readonly document: PriceContext | null;
  readonly search?: string;
  /** Only articles with these ids. */
  readonly ids?: Query | undefined;
  readonly onlyAvailable?: boolean;
  readonly offset?: number;
  readonly limit?: number;
}

/** Reads a page of a catalogue. */
export async function idCat_interrogaCatalogo(db: Sql, {
  catalogue, node, document, search, ids, onlyAvailable, offset = 0, limit = 24,
}: CatalogueSearch): Promise<PricedArticle[]> {
  const date = document ? priceDate(document) : catalogue.date || Date.now();
  return priced(db, {
    document, date,
    page: sql`
      SELECT a.id FROM articoli a WHERE ${shown(search)} AND ${node === undefined
        ? sql`EXISTS (SELECT 1 FROM catalogo_art c WHERE c.id_padre = ${catalogue.root} AND c.id_articolo = a.id_articolo)`
        : sql`a.id_articolo IN (SELECT id_articolo FROM catalogo_art WHERE id_catalogo = ${node})`}
        ${ids ? sql`AND a.id_articolo IN (${ids})` : sql``} ${onlyAvailable ? sql`AND ${isAvailable(document)}` : sql``}
      ORDER BY ${order()} LIMIT ${limit} OFFSET ${offset}`,
    prices: sources(catalogue, document?.listDoc ?? null, date),
    sale: /[SC]/.test(document?.AHUPV ?? '') ? lastSale(priceContext.value.customer) : undefined,
    terms: { presentDiscounts: true },
    generalPackagings: true,
  });
}

/** For a customer without a price list that of the document counts more than prices of its own. */
function sources(catalogue: OpenCatalogue, listOfDocument: string | null, date: number): Query[] {
  const { customer, list } = priceContext.value;
  const [own, ofDocument] = [ownPrice(customer, { date }), listPrice(listOfDocument, { date })];
  if (!customer) return [listPrice(catalogue.list, { date })];
  return list ? [own, ofDocument, customerListPrice(customer, { date })] : [ofDocument, own];
}
