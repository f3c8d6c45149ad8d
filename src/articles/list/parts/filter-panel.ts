import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import type { FilterClass } from '#core/classes/choices.ts';
import { withFilter, type ClassFilter } from '#core/classes/filter.ts';
import { classField } from '#core/classes/parts/class-field.ts';
import { setting } from '#core/company/company.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import { bind } from '#ui/bind.ts';
import { panelHead } from '#ui/page-head.ts';
import type { Changed, Content } from '#ui/pieces.ts';
import '../../stock/parts/online-stock.ts';
import type { Narrowing } from '../filter.ts';

interface FilterPanel {
  readonly narrowing: Narrowing;
  readonly ids: { readonly body: string; readonly text: string; readonly classes: string; readonly search?: string };
  readonly classes: readonly FilterClass[];
  /** Whether the panel opens without a question when there is no network. */
  readonly quiet?: boolean;
  /** Further switches. */
  readonly more?: Content;
  clear(): void;
  search(): void;
}

/** The content of a panel that filters articles: by stock, by text and by their classes. */
export function filterPanel({ ids, narrowing: { filter, typed }, classes, quiet = false, more = nothing, clear, search }: FilterPanel): TemplateResult {
  const type = ({ target }: Changed<HTMLIonInputElement>): void => { typed.value = String(target.value ?? ''); };
  const choose = (next: ClassFilter): void => { filter.value = { ...filter.value, classes: withFilter(filter.value.classes, next) }; };
  return html`
    ${panelHead(text('mob.Plan_Filtro'))}
    <div class="panel-body" id=${ids.body}>
      <online-stock style="display: contents" ?quiet=${quiet}></online-stock>
      ${setting('ESIST') && !hasStockByDate()
        ? html`<ion-toggle id="checkSoloDisponibili" justify="space-between" ${bind(filter, 'onlyAvailable')}>${text('mob.Doc_SoloArtDisp')}</ion-toggle>`
        : nothing}
      ${more}
      <div class="fields">
        <ion-input id=${ids.text} class="field long" label=${text('mob.CT_CodDescCerca')} label-placement="stacked" enterkeyhint="search"
          .value=${typed.value} @ionInput=${type} @keydown=${({ key }: KeyboardEvent) => key === 'Enter' && search()}></ion-input>
      </div>
      <div class="fields" id=${ids.classes}>
        ${classes.map((of) => classField(of, filter.value.classes.find(({ cod }) => cod === of.cod), choose))}
      </div>
    </div>
    <footer class="panel-foot">
      <button type="button" class="btn" @click=${clear}>${text('mob.CD_Cancella')}</button>
      <button type="button" class="btn main" id=${ids.search ?? nothing} @click=${search}>${text('mob.Ris_Ricerca')}</button>
    </footer>`;
}
