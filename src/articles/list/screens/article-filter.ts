import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { filterClasses, type FilterClass } from '#core/classes/choices.ts';
import { idP_isLPROM } from '#core/company/rights.ts';
import { db } from '#database/db.ts';
import { bind } from '#ui/bind.ts';
import { Screen, screen } from '#ui/screen.ts';
import { noFilter, type Narrowing } from '../filter.ts';
import { filterPanel } from '../parts/filter-panel.ts';

declare global {
  interface Elements { idFiltroArt: ArticleFilterPanel }
}

interface Params {
  readonly narrowing: Narrowing;
  /** Whether the document has a price list of promotions. */
  readonly promotions: boolean;
}

/** The filter of the pages that list articles. It answers with true when the user starts the search. */
@screen('idFiltroArt')
export class ArticleFilterPanel extends Screen<Params, boolean> {
  override readonly panel = true;
  override readonly low = true;
  @state() private classes: readonly FilterClass[] = [];

  override get anchor(): Element | null {
    return document.querySelector('#idAnagArtSearchCls, #idAnagArtSearchClsRec');
  }

  override async initialize(): Promise<void> {
    this.classes = await filterClasses(db, 'art');
  }

  protected override render(): TemplateResult {
    const { narrowing, promotions } = this.params;
    return filterPanel({
      ids: { body: 'idPanelFiltroContainerArt', text: 'idAnagArtSearchFieldArt', classes: 'idClsFieldSetArt' },
      narrowing, classes: this.classes,
      more: idP_isLPROM() && promotions
        ? html`<ion-toggle id="idAnagArtCheckListinoPromo" justify="space-between" ${bind(narrowing.filter, 'promotion')}>${text('mob.Doc_ApplicaPromozione')}</ion-toggle>`
        : nothing,
      clear: this.clear, search: () => this.close(true),
    });
  }

  private readonly clear = (): void => {
    const { filter, typed } = this.params.narrowing;
    filter.value = noFilter;
    typed.value = '';
  };
}
