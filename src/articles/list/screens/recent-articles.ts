/*
 * Lists articles from three inputs: the narrowing, a number of days and the current document.
 * `cerca` combines them into a new source, first from `initialize` and then after a search or a
 * change of the period, and each new source renders the page again.
 */
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { dayOrDays } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import type { Order } from '#documents/header.ts';
import '#ui/fields/numpad-field.ts';
import type { NumpadField } from '#ui/fields/numpad-field.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { articleTile } from '../../parts/article-tile.ts';
import '../../parts/document-label.ts';
import type { PricedArticle } from '../../priced-article.ts';
import { narrowed } from '../filter.ts';
import { searchTools } from '../parts/search-tools.ts';
import { keyOf, recentArticles } from '../sources.ts';

declare global {
  interface Elements { idArticoliRecentiPanel: RecentArticles; idArtRecGiorniLabel: NumpadField }
}

/** What the customer of a document bought lately, priced for this document. */
@screen('idArticoliRecentiPanel')
export class RecentArticles extends Screen<Order> {
  private readonly narrowing = narrowed();
  /** The longest period, because older documents are not kept. A company that keeps all has none. */
  private readonly limit = Math.trunc(Number(setting('DAPPD')));
  private days = this.limit;
  /**
   * Has no value until `initialize` has run `cerca`, and `render` has no branch for a missing
   * source.
   */
  @state() private source!: Source<PricedArticle>;

  override initialize(): void {
    this.cerca();
  }

  protected override render(): TemplateResult {
    const { ragSoggetto, FCDOC, LPROM } = this.params.value;
    const ids = { field: 'idArtRecSearchField', button: 'idArtRecSearchButton', filter: 'idAnagArtSearchClsRec' } as const;
    // `live` compares with what the field holds now, not with what was last rendered. If `days` is
    // 90 and a refused 200 makes it 90 again, Lit would otherwise see no change and leave 200 in
    // the field. A period of 0 is shown as an empty field.
    return html`
      ${pageHead(text('mob.Doc_ArticoliRecenti'), { about: ragSoggetto })}
      ${searchTools({ ids, narrowing: this.narrowing, promotions: Boolean(LPROM), search: this.cerca })}
      <div class="section">
        ${text('mob.Doc_FiltroDoc')}: ${FCDOC.split(',').join(', ')}
        <div class="row-end">
          <numpad-field id="idArtRecGiorniLabel" bare label=${text('mob.G_Giorni')} .value=${live(this.days || '')}
            @ionChange=${this.setDays}></numpad-field>
          ${dayOrDays(this.days)}
        </div>
      </div>
      <paged-list id="idArtRecentiList" .source=${this.source} .key=${keyOf} .row=${this.row}></paged-list>
      <footer class="foot"><document-label id="idArtRecDocInCorsoLabel" .order=${this.params}></document-label></footer>`;
  }

  private readonly row = (article: PricedArticle): TemplateResult => articleTile(article, this.params);

  private readonly cerca = (): void => { this.source = recentArticles(db, this.params.value, { ...this.narrowing, days: this.days }); };

  /** A period that is empty or too long becomes the longest one. */
  private setDays({ target }: Event): void {
    const days = Number((target as NumpadField).value);
    // With a limit of 90, 30 is kept, while 120 and an empty field (0) become 90. With a limit of
    // 0 there is no upper bound: 120 is kept, and an empty field gives 0.
    this.days = days > 0 && days <= (this.limit || Infinity) ? days : this.limit;
    this.cerca();
  }
}
