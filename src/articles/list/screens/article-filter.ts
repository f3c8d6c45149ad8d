import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { filterClasses, type FilterClass } from '#core/classes/choices.ts';
import { withFilter, type ClassFilter } from '#core/classes/filter.ts';
import { classField } from '#core/classes/parts/class-field.ts';
import { setting } from '#core/company/company.ts';
import { idP_isLPROM } from '#core/company/rights.ts';
import { db } from '#database/db.ts';
import { documentHeader } from '#documents/header.ts';
import { bind } from '#ui/bind.ts';
import { panelHead } from '#ui/page-head.ts';
import { Screen, screen } from '#ui/screen.ts';
import '../../stock/parts/online-stock.ts';
import { filter, noFilter, searchText } from '../filter.ts';

declare global {
  interface Elements { idFiltroArt: ArticleFilterPanel }
}

/** The filter of the pages that list articles. It answers with true when the user starts the search. */
@screen('idFiltroArt')
export class ArticleFilterPanel extends Screen<void, boolean> {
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
    return html`
      ${panelHead(text('mob.Plan_Filtro'))}
      <div class="panel-body" id="idPanelFiltroContainerArt">
        <online-stock style="display: contents"></online-stock>
        ${setting('ESIST') && setting('GEADI') !== 'S'
          ? html`<ion-toggle id="checkSoloDisponibili" justify="space-between" ${bind(filter, 'onlyAvailable')}>${text('mob.Doc_SoloArtDisp')}</ion-toggle>`
          : nothing}
        ${idP_isLPROM() && documentHeader.value?.LPROM
          ? html`<ion-toggle id="idAnagArtCheckListinoPromo" justify="space-between" ${bind(filter, 'promotion')}>${text('mob.Doc_ApplicaPromozione')}</ion-toggle>`
          : nothing}
        <div class="fields">
          <ion-input id="idAnagArtSearchFieldArt" class="field long" label=${text('mob.CT_CodDescCerca')} label-placement="stacked"
            .value=${searchText.value} @ionInput=${this.setText}></ion-input>
        </div>
        <div class="fields" id="idClsFieldSetArt">
          ${this.classes.map((of) => classField(of, filter.value.classes.find(({ cod }) => cod === of.cod), this.setClass))}
        </div>
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${this.clear}>${text('mob.CD_Cancella')}</button>
        <button type="button" class="btn main" @click=${() => this.close(true)}>${text('mob.Ris_Ricerca')}</button>
      </footer>`;
  }

  private setText({ target }: Event): void {
    searchText.value = String((target as HTMLIonInputElement).value ?? '');
  }

  private clear(): void {
    filter.value = noFilter;
    searchText.value = '';
  }

  private readonly setClass = (next: ClassFilter): void => {
    filter.value = { ...filter.value, classes: withFilter(filter.value.classes, next) };
  };
}
