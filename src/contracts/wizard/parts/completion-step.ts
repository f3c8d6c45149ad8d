import { html, nothing, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { text } from '#base/texts.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { View } from '#ui/view.ts';
import '../../parts/amount-field.ts';
import type { AmountField } from '../../parts/amount-field.ts';
import { opened, positions, sharedOut, withSplit, type Agent } from '../../rules/completion.ts';
import { completion, idContrHlv_getCampagne, seller } from '../completion.ts';
import { draft, setup } from '../draft.ts';

/** What the back office wants to know about the sale: campaign, agents, and where the customer comes from. */
@customElement('completion-step')
export class CompletionStep extends View {
  @state() private campaigns: Options = [];

  override async initialize(): Promise<void> {
    completion.value = opened(completion.value, draft.value.dati_intest?.tipo === 'S', seller());
    this.campaigns = await idContrHlv_getCampagne();
  }

  protected override render(): TemplateResult {
    const { campaign } = completion.value;
    return html`
      <div class="columns">
        <section class="panel-body">
          <select-field id="idCampagnaFinale" label="Campagna" clearable .value=${campaign} .options=${this.campaigns}
            @ionChange=${({ target }: Event & { target: SelectField }) => { completion.value = { ...completion.value, campaign: target.value }; }}></select-field>
          ${this.origin()}
        </section>
        <section class="panel-body">${this.agents()}</section>
      </div>`;
  }

  private agents(): TemplateResult {
    const { split, agents } = completion.value;
    const isSplit = split === 'S';
    return html`
      <h3 class="section"><strong>${text('mob.Cohv_CatenePercentuali')}</strong></h3>
      <ion-toggle justify="space-between" .checked=${isSplit}
        @ionChange=${({ target }: Event & { target: HTMLIonToggleElement }) => { completion.value = withSplit(completion.value, target.checked ? 'S' : 'N', seller()); }}>
        ${text('mob.Cohv_DomandaSplitSiN')}
      </ion-toggle>
      ${(isSplit ? agents : agents.slice(0, 1)).map((agent, i) => this.agent(agent, i, isSplit))}
      ${isSplit ? html`<div class="line"><span></span><amount-field disabled percent label=${text('mob.Cohv_Totale')} unit="%" .amount=${sharedOut(completion.value)}></amount-field></div>` : nothing}`;
  }

  private agent({ name, share }: Agent, index: number, isSplit: boolean): TemplateResult {
    const set = (change: Partial<Agent>): void => {
      completion.value = { ...completion.value, agents: completion.value.agents.map((agent, i) => (i === index ? { ...agent, ...change } : agent)) };
    };
    return html`
      <div class="line">
        <ion-input class="field" label="Agente ${index + 1}" label-placement="stacked" ?readonly=${!isSplit} .value=${live(name)}
          @ionInput=${({ target }: Event & { target: HTMLIonInputElement }) => set({ name: String(target.value) })}></ion-input>
        <amount-field percent label="%" ?disabled=${!isSplit} .amount=${live(share)} @ionChange=${({ target }: Event & { target: AmountField }) => set({ share: target.amount })}></amount-field>
      </div>`;
  }

  /** Where the customer comes from. Only a new one is asked. */
  private origin(): TemplateResult {
    const { position, referred } = completion.value;
    const isCustomer = draft.value.dati_intest?.tipo === 'S';
    return html`
      <select-field id="idContHlvPosizCliente" label=${text('mob.Cohv_PosizioneCliente')} ?disabled=${isCustomer} .options=${positions(isCustomer)} ${bind(completion, 'position')}></select-field>
      ${position === 'riferito' ? html`
        <ion-toggle justify="space-between" ${bind(completion, 'referred')}>${text('mob.Cohv_VieneDaDilloAUnAmico')}</ion-toggle>
        ${referred === 'S' ? html`
          <div class="fields">
            <ion-input class="field long" label="${text('mob.Cohv_CognomeNome')} *" label-placement="stacked" ${bind(completion, 'friend')}></ion-input>
            <select-field label="${text('mob.Cohv_Struttura')} *" .options=${setup.value.hotels.map(({ cod, desc }) => [cod, desc])} ${bind(completion, 'hotel')}></select-field>
            <amount-field label="${text('mob.Cohv_TariffaAlberghiera')} *" unit="€" ${bind(completion, 'fee')}></amount-field>
          </div>` : nothing}` : nothing}`;
  }
}
