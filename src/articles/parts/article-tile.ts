import { html, nothing, type TemplateResult } from 'lit';
import { priceDecimals } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { amount, price, stock } from '#ui/pieces.ts';
import type { PricedArticle } from '../priced-article.ts';
import { tileContent, type TileContent } from '../rules/tile.ts';

/** An article in a list, with its stock and price. Recent articles also say what the customer bought. */
export function articleTile(article: PricedArticle): TemplateResult {
  const { stock: available, price: cost, history } = tileContent(article, {
    priceDecimals: priceDecimals.value, quantityDecimals: Number(setting('DECQT')), stockByDate: setting('GEADI') === 'S',
  });
  return html`
    <div class="row article">
      <div class="row-text"><p class="row-line">${article.cod_art}</p><h3 class="row-title">${article.descr_art}</h3></div>
      <div class="article-terms">
        ${available ? stock(...available.figure, available.available) : nothing}
        ${cost ? price({ ...cost, note: cost.isLastSale ? text('mob.Doc_UltimiPrezziVenditaSigla') : '' }) : nothing}
      </div>
      ${history ? lastSales(history) : nothing}
    </div>`;
}

const lastSales = ({ period, day, quantity, price }: NonNullable<TileContent['history']>): TemplateResult => html`
  <p class="row-line article-history">
    <span>${text('mob.Doc_QtaPeriodo')}: ${amount(...period)}</span>
    <span>${text('mob.Doc_UltimoDoc')}: ${day} ${amount(...quantity)} ${price ? amount(...price) : nothing}</span>
  </p>`;
