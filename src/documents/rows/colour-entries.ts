// The colours of an article in a new row: what each costs, when it is delivered, and what is available of it.
import { big, rounded } from '#base/amount.ts';
import type { PricedColour } from '#articles/query/colours.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import { idSMaga_getDispPresFut } from '#articles/stock/arrivals.ts';
import type { ArticleColour, CompleteArticle } from '#catalogue/article-information.ts';
import { getIdDitta } from '#core/company/company.ts';
import { idP_isDOCPR } from '#core/company/rights.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentHeader } from '../header.ts';
import { plansDeliveries } from '../rules/features.ts';
import { hasPeriods, idO_calcolaDtConsegnaNuovaRiga } from './delivery.ts';
import type { ColourDraft, ColourEntry } from './draft.ts';
import { colourPrice, costsOtherwise, idO_RicalcolaPrezzo, newColourPrices, type ColourPrice } from './reprice.ts';

type Terms = ColourDraft['colDefault'][string];

const zero = rounded(big(0));

/** The entries of an article in their order, and what further entries of a colour begin with. There are none if no colour belongs to the season of the document. */
export async function coloursOfRow(db: Sql, header: DocumentHeader, article: CompleteArticle): Promise<Pick<ColourDraft, 'qtaColTag' | 'colDefault'>> {
  const terms = article.sn_colore === 'S' ? await termsOf(db, header, article) : [[NO_COLOUR, await plainTerms(db, header, article)] as const];
  return { qtaColTag: terms.map(([id, of], i) => newEntry(article, id, of, i)), colDefault: Object.fromEntries(terms) };
}

/** The entry of an article without a colour, for a stored row. */
export const withoutColour = (article: CompleteArticle): ColourEntry => newEntry(article, NO_COLOUR, { ...uncoloured, ...colourPrice(article) }, 0);

/** An entry without quantities. */
const newEntry = ({ taglie }: Pick<CompleteArticle, 'taglie'>, id_colore: string, terms: Terms, id_array: number): ColourEntry => ({
  ...terms, id_array, id_rigo_app: null, id_colore, qtaTot: zero, nuovaRiga: true, hidden: 'N',
  taglie: Object.fromEntries(sizeKeys(taglie).map((size) => [size, { qta: zero, nuovaRiga: true }])),
});

const sizeKeys = (sizes: CompleteArticle['taglie']): string[] => (sizes.length ? sizes.map(({ idt }) => idt) : ['qta']);

const uncoloured = { cod_colore: '', des_colore: '', tp_movimento: 'N', sn_sempre_ord: 'S', consegne: {} } as const;

async function plainTerms(db: Sql, header: DocumentHeader, article: CompleteArticle): Promise<Terms> {
  const { id_articolo, cod_um, um_v } = article;
  const { dt_consegna: date } = await idO_calcolaDtConsegnaNuovaRiga(db, header, { article: id_articolo });
  const price = costsOtherwise(header, article, date) && await idO_RicalcolaPrezzo(db, header, { article: id_articolo, date, unit: cod_um || um_v });
  return { ...uncoloured, ...price && Number(price.prezzo) ? price : colourPrice(article), dt_cons: date };
}

async function termsOf(db: Sql, header: DocumentHeader, article: CompleteArticle): Promise<(readonly [string, Terms])[]> {
  const common = ({ cod_colore, des_colore, var_col }: ArticleColour) => ({ cod_colore, des_colore, var_col, tp_movimento: 'N' as const });
  if (hasPeriods(header)) {
    return Promise.all(article.colori.map(async (colour) => [colour.id_colore, { ...common(colour), ...await inPeriod(db, header, article, colour) }] as const));
  }
  const { dt_consegna: dt_cons } = await idO_calcolaDtConsegnaNuovaRiga(db, header, { article: article.id_articolo });
  const available = hasStockByDate() ? await idSMaga_getDispPresFut(db, article.id_articolo, getIdDitta(), dt_cons ?? Date.now(), header.dt_fi_cons) : undefined;
  const nothing = Object.fromEntries(sizeKeys(article.taglie).map((size) => [size, [{ dt_inizio: null, valore: 0 as const, nr_rientro: 0 }]]));
  const prices = await pricesOn(db, header, article.colori, dt_cons);
  return article.colori.map((colour, i) => [colour.id_colore, {
    ...common(colour), ...prices[i]!, dt_cons, sn_sempre_ord: colour.sn_sempre_ord,
    consegne: { ...nothing, ...available?.bySize[colour.id_colore] }, consegnePerData: available?.byDate[colour.id_colore] ?? [],
  }] as const);
}

/** What colours cost when they are delivered. Only who may change prices can order one that has none. */
async function pricesOn(db: Sql, header: DocumentHeader, colours: readonly ArticleColour[], date: number | null): Promise<(ColourPrice & Pick<Terms, 'bloccato'>)[]> {
  const prices = await newColourPrices(db, header, colours as readonly PricedColour[], date); // in a document every colour is priced
  return prices.map((price) => ({ ...price, bloccato: Number(price.prezzo) || idP_isDOCPR() ? 'N' : 'S' }));
}

/** The terms of a colour that is delivered on an open date. Without one, or if it is too late, the colour can't be ordered. */
async function inPeriod(db: Sql, header: DocumentHeader, article: CompleteArticle, colour: ArticleColour) {
  const { dataKiller } = header;
  const { dt_consegna: date } = await idO_calcolaDtConsegnaNuovaRiga(db, header, { article: article.id_articolo, colour: colour.id_colore });
  if (!date && plansDeliveries(header) || date && dataKiller && date >= dataKiller) return { dt_cons: date, ...colourPrice(), bloccato: 'S' as const };
  const [price] = await pricesOn(db, header, [colour], date);
  return { dt_cons: date, ...price! };
}
