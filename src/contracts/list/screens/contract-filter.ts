/*
 * Shows the fields that narrow the list of contracts, bound directly to the signal that the opener
 * hands over. There is therefore no result to return: the opener looks at the signal once the
 * panel is closed.
 */
import type { Signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/select-field.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { panelHead } from '#ui/page-head.ts';
import { Screen, screen } from '#ui/screen.ts';
import { allContracts, kinds, states, type ContractFilter } from '../../rules/contract-filter.ts';

declare global {
  interface Elements { idFiltroContHlv: ContractFilterPanel }
}

interface Params {
  /**
   * The signal itself and not its value, because the panel writes to it.
   */
  readonly filter: Signal<ContractFilter>;
  /**
   * Loaded by the opener, and empty if the opener has none yet.
   */
  readonly operations: Options;
  /** The button that opens the panel. */
  readonly anchor: Element;
}

/** The filter of the contracts. */
@screen('idFiltroContHlv')
export class ContractFilterPanel extends Screen<Params> {
  override readonly panel = true;
  override readonly low = true;

  /**
   * A getter, so the parameters are read when the anchor is asked for and not when the panel is
   * constructed.
   */
  override get anchor(): Element {
    return this.params.anchor;
  }

  protected override render(): TemplateResult {
    const { filter, operations } = this.params;
    // The names given to bind are properties of the filter, which the query uses as column names,
    // so a new field here also needs a column in the view. Clearing puts the shared allContracts
    // back and leaves the panel open, and the search button merely closes it.
    return html`
      ${panelHead(text('mob.Plan_Filtro'))}
      <div class="panel-body"><div class="fields">
        <select-field id="idFiltroContHlvTipo" label=${text('mob.Cohv_Tipo')} clearable .options=${kinds()} ${bind(filter, 'tipo_vendita')}></select-field>
        <select-field id="idFiltroContHlvOperazione" label=${text('mob.Cohv_Operazione')} clearable .options=${operations} ${bind(filter, 'operazione')}></select-field>
        <ion-input id="idFiltroContHlvIntest" class="field long" label=${text('mob.Cohv_Intestatario')} label-placement="stacked" ${bind(filter, 'intestatario')}></ion-input>
        <ion-input id="idFiltroContHlvDocum" class="field" label=${text('mob.Cohv_Documento')} label-placement="stacked" ${bind(filter, 'cod_doc')}></ion-input>
        <ion-input id="idFiltroContHlvNumero" class="field" label=${text('mob.Cohv_Numero')} label-placement="stacked" ${bind(filter, 'nr_doc_web')}></ion-input>
        <select-field id="idFiltroContHlvStato" class="long" label=${text('mob.Cohv_Stato')} clearable .options=${states()} ${bind(filter, 'stato')}></select-field>
      </div></div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${() => { filter.value = allContracts; }}>${text('mob.CD_Cancella')}</button>
        <button type="button" class="btn main" @click=${() => this.close()}>${text('mob.Ris_Ricerca')}</button>
      </footer>`;
  }
}
