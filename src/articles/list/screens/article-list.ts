import { searchOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { documentHeader } from '#documents/header.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { empty } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { articleTile } from '../../parts/article-tile.ts';
import '../../parts/document-label.ts';
import type { PricedArticle } from '../../priced-article.ts';
import { resetFilter } from '../filter.ts';
import { searchTools } from '../parts/search-tools.ts';
import { allArticles, keyOf } from '../sources.ts';

declare global {
  interface Elements { idAnagraficaArticoliPanel: ArticleList }
}

/** The articles of the company, priced for the document in progress. Nothing is listed until the user asks for it. */
@screen('idAnagraficaArticoliPanel')
export class ArticleList extends Screen {
  @state() private source?: Source<PricedArticle>;

  override initialize(): void {
    resetFilter();
  }

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.Doc_Articoli'), { about: documentHeader.value!.ragSoggetto })}
      ${searchTools({ field: 'idAnagArtSearchField', button: 'idAnagArtSearchButton', filter: 'idAnagArtSearchCls' }, this.cerca)}
      ${this.source
        ? html`<paged-list id="idAnagArtList" .source=${this.source} .key=${keyOf} .row=${articleTile}></paged-list>`
        : html`<ion-content>${empty(searchOutline, text('mob.Rub_SearchHint'), '', html`
            <button type="button" class="btn" @click=${this.cerca}>${text('mob.Rub_VisualizzaTutti')}</button>`)}</ion-content>`}
      <ion-footer><document-label id="idAnagArtDocInCorsoLabel"></document-label></ion-footer>`;
  }

  private readonly cerca = (): void => { this.source = allArticles(db); };
}
