import type { Signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { big } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { attempt } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { panelHead } from '#ui/page-head.ts';
import type { Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import '../../parts/amount-field.ts';
import { isBought, type QuotaRow } from '../../rules/contract.ts';
import { typedAmount } from '../../rules/price/money.ts';
import { noFilter, type Choices, type QuotaFilter } from '../../rules/quota-filter.ts';
import { idContrHlv_calcolaStrutTipoPosti } from '../choices.ts';

declare global {
  interface Elements { idContrFiltroListini: QuotaFilterPanel }
}

interface Params {
  readonly filter: Signal<QuotaFilter>;
  /** What can be chosen. The panel reads it for the chosen hotel, and the page needs it for the names of the conditions. */
  readonly choices: Signal<Choices>;
  /** The button that opens the panel. */
  readonly anchor: Element;
  /** What the contract in the wizard wants. Without this the filter is for the price list. */
  readonly wanted?: Wanted;
}

interface Wanted {
  readonly tipo_riga: QuotaRow['tipo_riga'];
  /** The hotels that suit the contract. */
  readonly hotels: Options;
  /** Whether the user must choose one of them. */
  readonly needsHotel: boolean;
}

/** The filter for quotas. It answers with true when the user starts the search. */
@screen('idContrFiltroListini')
export class QuotaFilterPanel extends Screen<Params, boolean> {
  override readonly panel = true;
  override readonly low = true;

  override get anchor(): Element {
    return this.params.anchor;
  }

  override async initialize(): Promise<void> {
    const { filter, choices } = this.params;
    choices.value = await idContrHlv_calcolaStrutTipoPosti(db, filter.value.hotel);
    const { buildings, types, beds } = choices.value;
    const kept = <T extends string | number>(value: T, options: Options): T | '' => (options.some(([option]) => option === value) ? value : '');
    const { building, type, beds: places } = filter.value;
    filter.value = { ...filter.value, building: kept(building, buildings), type: kept(type, types), beds: kept(places, beds) };
  }

  protected override render(): TemplateResult {
    const { filter, choices, wanted } = this.params;
    const { hotels, buildings, types, beds } = choices.value;
    const isForTrade = wanted !== undefined && !isBought(wanted);
    return html`
      ${panelHead(text(isForTrade ? 'mob.Cohv_CercaPermuta' : 'mob.Cohv_CercaDisponibilita'))}
      <div class="panel-body">
        <div class="fields">
          <select-field id="idContrFiltroHotel" class="long" label=${text(wanted && wanted.hotels.length < hotels.length ? 'mob.Cohv_HotelCompatibili' : 'mob.Cohv_Hotel')}
            ?clearable=${!wanted?.needsHotel} .options=${wanted?.hotels ?? hotels} ${bind(filter, 'hotel')}
            .none=${isForTrade ? text('mob.Cohv_PermutaNonPossibile') : ''}
            @ionChange=${() => attempt(() => this.initialize())}></select-field>
          <select-field id="idContrFiltroStrut" label=${text('mob.Cohv_Struttura')} clearable .options=${buildings} ${bind(filter, 'building')}></select-field>
          <select-field id="idContrFiltroTipo" label=${text('mob.Cohv_TipologiaSuite')} clearable .options=${types} ${bind(filter, 'type')}></select-field>
          <select-field id="idContrFiltroPosti" label=${text('mob.Cohv_PostiLetto')} clearable .options=${beds} .value=${filter.value.beds}
            @ionChange=${({ target }: Changed<SelectField>) => { filter.value = { ...filter.value, beds: target.value }; }}></select-field>
          <ion-input id="idContrFiltroNrCam" class="field" label=${text('mob.Cohv_NrCamera')} label-placement="stacked" ${bind(filter, 'room')}></ion-input>
          <ion-input id="idContrFiltroCodPeriodo" class="field" label=${text('mob.Cohv_CodPeriodo')} label-placement="stacked" ${bind(filter, 'period')}></ion-input>
        </div>
        <div class="fields">${this.days()}${isForTrade ? this.owner() : this.prices()}</div>
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${this.clear}>${text('mob.CD_Cancella')}</button>
        <button type="button" class="btn main" id="idContrFiltroCerca" ?disabled=${wanted?.needsHotel && !filter.value.hotel} @click=${() => this.close(true)}>
          ${text('mob.Ris_Ricerca')}
        </button>
      </footer>`;
  }

  private readonly clear = (): void => {
    const { filter, wanted } = this.params;
    filter.value = { ...noFilter, hotel: wanted?.needsHotel ? filter.value.hotel : '' };
    void attempt(() => this.initialize());
  };

  private days(): TemplateResult {
    const { filter } = this.params;
    const { from, to } = filter.value;
    const year = new Date().getFullYear();
    const [first, last] = [new Date(year, 0).getTime(), new Date(year + 1, 11, 31).getTime()];
    const set = (change: Partial<QuotaFilter>): void => { filter.value = { ...filter.value, ...change }; };
    return html`
      <date-field id="idContrFiltroPeriodo_Da" label="${text('mob.Cohv_Periodo')} - ${text('mob.G_Da')}" clearable .value=${from} .min=${first} .max=${to ?? last}
        @ionChange=${({ target }: Event) => set({ from: (target as unknown as { value: number | null }).value })}></date-field>
      <date-field id="idContrFiltroPeriodo_A" label="${text('mob.Cohv_Periodo')} - ${text('mob.G_A')}" clearable .value=${to} .min=${from ?? first} .max=${last}
        @ionChange=${({ target }: Event) => set({ to: (target as unknown as { value: number | null }).value })}></date-field>`;
  }

  private owner(): TemplateResult {
    return html`
      <ion-input id="idContrFiltroPropriet" class="field long" label=${text('mob.Cohv_ProprietarioIntestatario')} label-placement="stacked"
        ${bind(this.params.filter, 'owner')}></ion-input>`;
  }

  private prices(): TemplateResult {
    const { filter } = this.params;
    return html`
      <amount-field id="idContrFiltroPrezzoDa" label="${text('mob.Cohv_Prezzo')} - ${text('mob.G_Da')}" unit="€" ${bind(filter, 'lowest')}
        @ionChange=${() => this.checkPrices('lowest')}></amount-field>
      <amount-field id="idContrFiltroPrezzoA" label="${text('mob.Cohv_Prezzo')} - ${text('mob.G_A')}" unit="€" ${bind(filter, 'highest')}
        @ionChange=${() => this.checkPrices('highest')}></amount-field>`;
  }

  /** The lowest price can't be above the highest one. The price that was just typed becomes the other one then. */
  private checkPrices(typed: 'lowest' | 'highest'): void {
    const { filter } = this.params;
    const { lowest, highest } = filter.value;
    const [least, most] = [typedAmount(lowest), typedAmount(highest)];
    if (least === undefined || most === undefined || big(least).lte(big(most))) return;
    const other = typed === 'lowest' ? highest : lowest;
    filter.value = { ...filter.value, [typed]: other };
    void attempt(async () => { throw new Failure(`${text('mob.Cohv_ValoreNonValido')} (${typed === 'lowest' ? 'MAX' : 'Min'}: ${other})`); });
  }
}
