import { createOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { priceDecimals } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { idOrd_isDocInCorso } from '#documents/header.ts';
import { amount, iconButton, price, stock } from '#ui/pieces.ts';
import type { PricedArticle } from '../priced-article.ts';
import { tileContent, type TileContent } from '../rules/tile.ts';
import { articleEntry, editArticle, mayBeEdited, openMenuOf } from './article-entry.ts';

/** An article in a list, with its stock and price. Recent articles also say what the customer bought. A tap adds the article to the document in progress. */
export function articleTile(article: PricedArticle): TemplateResult {
  const { stock: available, price: cost, history } = tileContent(article, {
    priceDecimals: priceDecimals.value, quantityDecimals: Number(setting('DECQT')), stockByDate: setting('GEADI') === 'S',
  });
  const isWritten = idOrd_isDocInCorso();
  const canEdit = isWritten && mayBeEdited(article);
  return html`
    <div class="row article">
      ${canEdit ? html`<button type="button" class="row-open" aria-label=${article.descr_art} @click=${() => editArticle(article)}></button>` : nothing}
      <div class="row-text"><p class="row-line">${article.cod_art}</p><h3 class="row-title">${article.descr_art}</h3></div>
      ${canEdit ? iconButton(createOutline, text('mob.Doc_Modifica'), (event) => openMenuOf(article, event)) : nothing}
      <div class="article-terms">
        ${available ? stock(...available.figure, available.available) : nothing}
        ${cost ? price({ ...cost, note: cost.isLastSale ? text('mob.Doc_UltimiPrezziVenditaSigla') : '' }) : nothing}
      </div>
      ${isWritten ? articleEntry(article) : nothing}
      ${history ? lastSales(history) : nothing}
    </div>`;
}

const lastSales = ({ period, day, quantity, price }: NonNullable<TileContent['history']>): TemplateResult => html`
  <p class="row-line article-history">
    <span>${text('mob.Doc_QtaPeriodo')}: ${amount(...period)}</span>
    <span>${text('mob.Doc_UltimoDoc')}: ${day} ${amount(...quantity)} ${price ? amount(...price) : nothing}</span>
  </p>`;
