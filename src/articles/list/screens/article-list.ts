/*
 * Keeps the search of a page in one `narrowing` object and its result in one `source`. The search
 * tools get the narrowing together with `cerca`, which builds a source from it and the current
 * document. Assigning that source renders the page again, now with the list in place of the hint,
 * and the list draws its records through `row`.
 */
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import type { Order } from '#documents/header.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchHint } from '#ui/search-field.ts';
import type { Source } from '#ui/source.ts';
import { articleTile } from '../../parts/article-tile.ts';
import '../../parts/document-label.ts';
import type { PricedArticle } from '../../priced-article.ts';
import { narrowed } from '../filter.ts';
import { searchTools } from '../parts/search-tools.ts';
import { allArticles, keyOf } from '../sources.ts';

declare global {
  interface Elements { idAnagraficaArticoliPanel: ArticleList }
}

/** The articles of the company, priced for a document. Nothing is listed until the user asks for it. */
@screen('idAnagraficaArticoliPanel')
export class ArticleList extends Screen<Order> {
  private readonly narrowing = narrowed();
  @state() private source?: Source<PricedArticle>;

  protected override render(): TemplateResult {
    const { ragSoggetto, LPROM } = this.params.value;
    const ids = { field: 'idAnagArtSearchField', button: 'idAnagArtSearchButton', filter: 'idAnagArtSearchCls' } as const;
    return html`
      ${pageHead(text('mob.Doc_Articoli'), { about: ragSoggetto })}
      ${searchTools({ ids, narrowing: this.narrowing, promotions: Boolean(LPROM), search: this.cerca })}
      ${this.source
        ? html`<paged-list id="idAnagArtList" .source=${this.source} .key=${keyOf} .row=${this.row}></paged-list>`
        : html`<div class="scroll">${searchHint(this.cerca)}</div>`}
      <footer class="foot"><document-label id="idAnagArtDocInCorsoLabel" .order=${this.params}></document-label></footer>`;
  }

  /**
   * Passes the order itself, not its value, because the tile reads and changes the document later.
   */
  private readonly row = (article: PricedArticle): TemplateResult => articleTile(article, this.params);

  /**
   * The filter and the typed text are read when the source is made, so later changes of them count
   * only once this runs again.
   */
  private readonly cerca = (): void => { this.source = allArticles(db, this.params.value, this.narrowing); };
}
