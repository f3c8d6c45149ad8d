import { watch } from '@lit-labs/preact-signals';
import { createOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { priceDecimals } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { idCat_controllaArticoloInDoc } from '#catalogue/add-article.ts';
import { idCat_apriDettaglioArt } from '#catalogue/detail/open-detail.ts';
import { setting } from '#core/company/company.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import { db } from '#database/db.ts';
import type { Order } from '#documents/header.ts';
import { act } from '#ui/act.ts';
import { addressOf } from '#ui/picture-address.ts';
import { amount, iconButton, picture, price, stock, type Content } from '#ui/pieces.ts';
import { mainPicture } from '../pictures/files.ts';
import { isPictureLoading } from '../pictures/online.ts';
import type { PricedArticle } from '../priced-article.ts';
import { tileContent, type TileContent } from '../rules/tile.ts';
import { articleEntry, mayBeEdited, openMenuOf } from './article-entry.ts';

/** In a catalogue a price of 0 is none: only users who may type prices can add the article here. Its details offer it to everybody. */
const asListed = (article: PricedArticle): PricedArticle =>
  (article.catalogue && !Number(article.prezzo) ? { ...article, prezzo: null, prezzo_vis: null, prezzo_no_sco: null } : article);

/** An article in a list, with its stock and price and, for a document, its quantity. Recent articles also say what the customer bought. A tap opens the details. */
export function articleTile(found: PricedArticle, order?: Order): TemplateResult {
  const article = asListed(found);
  const { available, cost, history } = termsOf(article);
  return html`
    <div class="row article">
      ${openButton(found, order)}
      <div class="row-text"><p class="row-line">${article.cod_art}</p><h3 class="row-title">${article.descr_art}</h3></div>
      ${editButton(article, order)}
      <div class="article-terms">${available}${cost}</div>
      ${order ? articleEntry(order, article) : nothing}
      ${history ? lastSales(history) : nothing}
    </div>`;
}

/** The same with the picture of the article. */
export function pictureTile(found: PricedArticle, order?: Order): TemplateResult {
  const article = asListed(found);
  const { available, cost } = termsOf(article);
  return html`
    <div class="picture-tile" aria-busy=${watch(isPictureLoading(article.id_articolo))}>
      ${openButton(found, order)}
      ${picture(watch(addressOf(mainPicture(article.id_az_mrv!, article.cod_art ?? ''))))}
      <div class="row-body"><div class="row-text"><p class="row-line">${article.cod_art}</p>${available}</div>${editButton(article, order)}</div>
      <h3>${article.descr_art}</h3>
      ${cost}${order ? articleEntry(order, article) : nothing}
    </div>`;
}

/** The figures that are shown of an article in the current company. */
export const contentOf = (article: PricedArticle): TileContent => tileContent(article, {
  priceDecimals: priceDecimals.value, quantityDecimals: Number(setting('DECQT')), stockByDate: hasStockByDate(),
});

/** Covers a row or a tile. A tap on it shows the article in full. */
export const openButton = (article: PricedArticle, order?: Order): TemplateResult =>
  html`<button type="button" class="row-open" aria-label=${article.descr_art} @click=${() => act(() => idCat_apriDettaglioArt(db, article, order))}></button>`;

/** Adds an article to a document, or opens its row. */
function editButton(article: PricedArticle, order: Order | undefined): Content {
  if (!order || !mayBeEdited(article)) return nothing;
  const edit = (): Promise<void> => act(() => idCat_controllaArticoloInDoc(db, order, article));
  return iconButton(createOutline, text('mob.Doc_Modifica'), (event) => openMenuOf(article, event, { buyer: order.value, edit }));
}

function termsOf(article: PricedArticle): { available: Content; cost: Content; history: TileContent['history'] } {
  const { stock: available, price: cost, history } = contentOf(article);
  return {
    available: available ? stock(...available.figure, available.available) : nothing,
    cost: cost ? price({ ...cost, note: cost.isLastSale ? text('mob.Doc_UltimiPrezziVenditaSigla') : '' }) : nothing,
    history,
  };
}

const lastSales = ({ period, day, quantity, price }: NonNullable<TileContent['history']>): TemplateResult => html`
  <p class="row-line article-history">
    <span>${text('mob.Doc_QtaPeriodo')}: ${amount(...period)}</span>
    <span>${text('mob.Doc_UltimoDoc')}: ${day} ${amount(...quantity)} ${price ? amount(...price) : nothing}</span>
  </p>`;
