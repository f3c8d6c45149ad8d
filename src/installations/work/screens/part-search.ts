import { signal } from '@preact/signals-core';
import { createOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { mayBeEdited, openMenuOf } from '#articles/parts/article-entry.ts';
import { contentOf, openButton } from '#articles/parts/article-tile.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import '#ui/fields/numpad-field.ts';
import type { NumpadField } from '#ui/fields/numpad-field.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { entry, iconButton, price, stock, type Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField, searchHint } from '#ui/search-field.ts';
import type { Source } from '#ui/source.ts';
import { idImp_cercaRicambi, valuesOf } from '../part-prices.ts';
import type { WorkPlace } from '../place.ts';
import { exact } from '../rules/figure.ts';
import { rowTypes, type RowType } from '../rules/row-types.ts';

declare global {
  interface Elements { ricercaArticoliRicambiImpianto: PartSearch }
}

interface Wanted { readonly place: WorkPlace; readonly type: RowType }

interface Chosen {
  readonly article: PricedArticle;
  /** Whether the user has typed a quantity, so that nothing else needs to be entered. */
  readonly direct: boolean;
}

/** Searches the articles of a type of work, with the prices of the customer, and answers with one. */
@screen('ricercaArticoliRicambiImpianto')
export class PartSearch extends Screen<Wanted, Chosen> {
  override readonly panel = true;
  private readonly typed = signal('');
  @state() private source: Source<PricedArticle> | undefined;
  /** The values of the type that articles have. With several of them the user can choose one. */
  @state() private values: Options = [];
  @state() private value = '';

  override async initialize(): Promise<void> {
    this.values = await valuesOf(db, this.params.place, this.params.type);
    this.value = String(this.values[0]?.[0] ?? '');
  }

  protected override render(): TemplateResult {
    const { type } = this.params;
    return html`
      ${panelHead(text(rowTypes[type].label))}
      <div class="tools">
        ${searchField({ placeholder: text('mob.Pra_CodDescArtPlaceholder'), typed: this.typed, search: this.search, autofocus: true })}
        ${this.values.length > 1 ? html`
          <select-field label=${text('mob.Pra_Tipo')} .options=${this.values} .value=${this.value}
            @ionChange=${({ target }: Changed<SelectField>) => { this.value = String(target.value); }}></select-field>` : nothing}
      </div>
      ${this.source
        ? html`<paged-list .source=${this.source} .row=${this.row} .key=${({ id }: PricedArticle) => id}></paged-list>` : html`<div class="scroll">${searchHint(this.search)}</div>`}`;
  }

  private readonly search = (): Promise<void> => act(async () => {
    const { place, type } = this.params;
    this.source = await idImp_cercaRicambi(db, place, { type, search: this.typed.value, value: this.value });
  });

  private readonly row = (article: PricedArticle): TemplateResult => {
    const { cod_art, descr_art, um_v, cod_um, prezzo, cod_tp_taglia, sn_colore } = article;
    const unit = cod_um || um_v || ''; // the price can be for a box
    const { stock: available, price: cost } = contentOf(article);
    const choose = ({ target }: Changed<NumpadField>): void => this.close({ article: { ...article, qta: exact(target.typed) }, direct: true });
    const { id_ditta, id_soggetto, id_prospect } = this.params.place.head;
    const buyer = { id_ditta: id_ditta!, id_sogg: id_soggetto, id_prosp: id_prospect };
    const edit = (): void => this.close({ article, direct: false });
    const canType = prezzo !== null && !cod_tp_taglia && sn_colore !== 'S';
    return html`
      <div class="row article">
        ${openButton(article)}
        <div class="row-text"><p class="row-line">${cod_art}</p><h3 class="row-title">${descr_art}</h3></div>
        ${mayBeEdited(article) ? iconButton(createOutline, text('mob.Doc_Modifica'), (event) => openMenuOf(article, event, { edit, buyer })) : nothing}
        <div class="article-terms">${available ? stock(...available.figure, available.available) : nothing}${cost ? price(cost) : nothing}</div>
        ${canType ? html`
          <span class="entry"><numpad-field bare label=${text('mob.Pra_Qta')} .value=${0} @ionChange=${choose}></numpad-field>${unit}</span>` : entry({ quantity: '0', unit })}
      </div>`;
  };
}
