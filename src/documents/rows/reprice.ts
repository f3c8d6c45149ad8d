// What an article or one of its colours costs in a row. On another day that is the same as in a new row then.
import { big, rounded } from '#base/amount.ts';
import { step } from '#base/failure.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { articleFor, coloursFor } from '#articles/query/list.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import type { ArticleColour, CompleteArticle } from '#catalogue/article-information.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentHeader } from '../header.ts';
import { rowPriceOf, type RowPrice } from '../rules/row-prices.ts';
import type { ColourPrice } from './draft.ts';

interface Wanted {
  readonly article: string;
  /** Without a colour the price of the article itself counts. */
  readonly colour?: string | null | undefined;
  readonly date: number;
}

const none = rounded(big(0));

/** The price of what is not sold. */
export const noPrice: ColourPrice = { prezzo: none, sco1: none, sco2: none, sco3: none, sco4: none, sco5: none, sco6: none };

/** The price of an article that comes in sizes only, or in one colour. */
export const colourPriceOf = ({ prezzo, sco1, sco2, sco3, sco4, sco5, sco6 }: PricedArticle): ColourPrice => ({ prezzo: prezzo ?? none, sco1, sco2, sco3, sco4, sco5, sco6 });

/** Finds what each colour of an article costs in a new row. */
export async function pricesByColour(db: Sql, header: DocumentHeader, { id_articolo, colori }: CompleteArticle): Promise<(colour: ArticleColour) => ColourPrice> {
  const found = await step('LISTINI', coloursFor(db, header, id_articolo, colori.map(({ id_colore }) => id_colore)));
  const prices = new Map(found.map((colour) => [colour.id_colore, colourPriceOf(colour)]));
  return ({ id_colore }) => prices.get(id_colore) ?? noPrice;
}

/** Finds what a plain row costs on a day. A promotion doesn't count. */
export const idO_ricalcolaPrezzoRigaNoTC = async (db: Sql, header: DocumentHeader, wanted: Wanted): Promise<RowPrice> =>
  rowPriceOf(await pricedOn(db, header, wanted) ?? noPrice);

/** Finds what a colour costs on a day. */
export async function idO_RicalcolaPrezzo(db: Sql, header: DocumentHeader, wanted: Wanted): Promise<ColourPrice> {
  const found = await pricedOn(db, header, wanted);
  return found ? colourPriceOf(found) : noPrice;
}

async function pricedOn(db: Sql, header: DocumentHeader, { article, colour, date }: Wanted): Promise<PricedArticle | undefined> {
  const document = { ...header, tp_d_listino: 'C', dt_cons: date };
  if (!colour || colour === NO_COLOUR) return step('LISTINI', articleFor(db, document, article));
  const [found] = await step('LISTINI', coloursFor(db, document, article, [colour]));
  return found;
}
