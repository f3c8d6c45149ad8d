// Prices the articles of a page, for every list of articles.
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { toSecond } from '#documents/rules/row-quantities.ts';
import type { Buyer } from '../buyer.ts';
import { conversionColumns, conversionRow } from '../conversions.ts';
import type { ChosenPrice, Packaging, PriceContext, PricedArticle } from '../priced-article.ts';
import { countsPackagings, isInOwnUnit, packagingOf, type Offered } from '../rules/packaging.ts';
import { idA_scegliPrezzoStdUpvPromo, type PriceTerms } from '../rules/price.ts';
import { articleColumns, ordered, orderedColumns, packagingList, promotionColumns, saleColumns, standardColumns } from './columns.ts';
import { classesOf, discountsOf, matrixFor } from './matrix.ts';
import { order } from './search.ts';
import { classDiscounts, nothing } from './sources.ts';
import { stockColumns } from './stock.ts';

/** The tables that a list of articles follows. The rows of documents change only what it says about their articles. */
export const tables = ['articoli', 'catalogo_art', 'magazzino', 'confezioni', 'art_conv_um', 'listini_art', 'sog_listini', 'tab_scm', 'cat_art_r', 'cat_sog_r'];

export interface Pricing {
  /** Selects the `id` of the articles, and further columns that they get. */
  readonly page: Query;
  readonly buyer: Buyer;
  /** The document that the articles are for. */
  readonly document: PriceContext | null;
  /** The time when prices must be valid. */
  readonly date: number;
  /** The rows of `listini_art` that may give the standard price. The first one that exists counts. */
  readonly prices: readonly Query[];
  /** The row of `listini_art` with the promotional price. */
  readonly promotion?: Query;
  /** The row of `documenti_r` with the last sale. */
  readonly sale: Query;
  /** A row of `documenti_r` that counts more than all price lists. */
  readonly agreed?: Query;
  readonly terms?: Partial<Pick<PriceTerms, 'policy' | 'promotion' | 'presentDiscounts'>>;
  /** Whether the packagings for all articles are proposed, too, if none of the article's own can be. */
  readonly generalPackagings?: boolean;
}

type Found = Omit<PricedArticle, keyof ChosenPrice | 'VIPRZ' | 'cod_divisa' | 'buyer'> & Pick<Packaging, 'qta_base' | 'cod_conf'>
  & { readonly own: string | null; readonly general: string | null; readonly classes: string };

/** Reads the articles of a page. */
export async function priced(db: Sql, pricing: Pricing): Promise<PricedArticle[]> {
  const { buyer, document, terms } = pricing;
  const matrix = document?.cat_sog.length ? await matrixFor(db, document.cat_sog) : undefined;
  const rows = await db.select<Found>(statement(pricing));
  return rows.map((found) => {
    const { own, general, classes, qta_base, cod_conf, ...candidates } = { ...found, ...pricesPerSecond(found) };
    const price = idA_scegliPrezzoStdUpvPromo(candidates, {
      policy: document?.AHUPV ?? '', ...terms, rule: document?.GESCO ?? 0, customer: document ? [document.r_sco1, document.r_sco2, document.r_sco3] : [],
      matrix: matrix && discountsOf(matrix, classes), unit: document && found.coeff === null ? '1' : buyer.unit, // a row needs a conversion for the second
    });
    const article = { ...candidates, ...price, prezzo: price.prezzo ?? toSecond(price.valore_2, unitsOf(found)) };
    return {
      ...article,
      coeff: isInOwnUnit(article) ? article.coeff : null,
      VIPRZ: document?.VIPRZ || 'S',
      cod_divisa: buyer.currency,
      buyer,
      ...document && countsPackagings(document.GUMIS) && packagingOf({
        article, row: article.nr_righe === 1 ? { qta_base, cod_conf } : undefined, own: read(own), general: read(general), units: document.GUMIS,
      }),
    };
  });
}

const unitsOf = ({ operatore, coeff }: Found) => ({ operatore_um: operatore, coeff_um: coeff });

/** Finds the prices that were made for the second unit alone. Without a conversion a last sale for it is of no use. */
const pricesPerSecond = (found: Found): Partial<Found> => ({
  ...perSecond(found, 'std'), ...perSecond(found, 'promo'), ...found.prezzo_upv === null && found.coeff === null && { upv_trovato: 'N' },
});

/**
 * Puts a price for the second unit alone into its own place. A list has it in the place of the price for the first unit, or beside a 0 there. Without a conversion
 * the article is sold in its second unit.
 */
function perSecond(found: Found, source: 'std' | 'promo'): Partial<Found> {
  const { um_v, um2_v, coeff } = found;
  const [first, second] = [found[`prezzo_${source}`], found[`valore_2_${source}`]];
  const hasTwoUnits = um2_v && um2_v !== um_v;
  const isInFirstPlace = found[`cod_um_${source}`] === um2_v;
  const isBesideZero = !Number(first) && Number(second);
  if (!hasTwoUnits || !isInFirstPlace && !isBesideZero) return {};
  const price = isInFirstPlace ? first : second;
  const [unit, unit2, price1, price2] = coeff === null ? [um2_v, null, price, null] : [um_v, um2_v, null, price];
  return { [`prezzo_${source}`]: price1, [`cod_um_${source}`]: unit, [`valore_2_${source}`]: price2, [`cod_um_2_${source}`]: unit2 };
}

const read = (list: string | null): Offered[] => JSON.parse(list ?? '[]') as Offered[];

/** One statement reads the whole page: the ids of the articles come first, and prices are searched for these alone. */
function statement({ page, buyer, document, date, prices, promotion = nothing, sale, agreed = nothing, generalPackagings = false }: Pricing): Query {
  const { customer, list, listDiscounts } = buyer;
  const byClass = Boolean(customer && list && !listDiscounts);
  const packed = document && countsPackagings(document.GUMIS) ? { ...document, customer } : undefined;
  const ofArticles = packed?.TRECONF.includes('ART');
  const general = packed ? packagingList({ ...packed, TRECONF: '' }) : nothing; // a row can have one from a catalogue
  return sql`
    WITH page AS MATERIALIZED (${page})
    SELECT page.*, ${articleColumns}, ${conversionColumns}, ${standardColumns(byClass)}, ${promotionColumns}, ${saleColumns}, ${orderedColumns},
      ${packed && ofArticles ? packagingList(packed) : nothing} AS own,
      ${!ofArticles || generalPackagings ? general : sql`iif(ordered.cod_conf <> '', ${general}, NULL)`} AS general,
      ${document?.cat_sog.length ? classesOf('art', sql`a.id_articolo`) : nothing} AS classes
      ${stockColumns(document)}
    FROM page JOIN articoli a ON a.id = page.id
    LEFT JOIN art_conv_um u ON u.rowid = ${conversionRow(sql`a.id_articolo`, sql`a.um_v`, sql`a.um2_v`)}
    LEFT JOIN documenti_r agreed ON agreed.id_rigo_app = ${agreed}
    LEFT JOIN listini_art std ON agreed.id_rigo_app IS NULL AND std.id = coalesce(${prices.reduce((all, row) => sql`${all}, ${row}`, sql`NULL, NULL`)})
    LEFT JOIN listini_art promo ON promo.id = ${promotion}
    LEFT JOIN documenti_r sale ON sale.id_rigo_app = ${sale}
    LEFT JOIN tab_scm class ON class.rowid = ${byClass ? classDiscounts(buyer, date) : nothing}
    LEFT JOIN ${ordered(document?.id_app ?? null)} ordered ON ordered.id_articolo = a.id_articolo
    ${order()}`;
}
