import { html, nothing, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { bind } from '#ui/bind.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { View } from '#ui/view.ts';
import { amountField, choiceField, switchField, textField } from '../../parts/fields.ts';
import { isKnown, opened, positions, sharedOut, withSplit, type Agent, type Completion } from '../../rules/completion.ts';
import { completion, idContrHlv_getCampagne, seller } from '../completion.ts';
import { draft, setup } from '../draft.ts';

const set = (change: Partial<Completion>): void => { completion.value = { ...completion.value, ...change }; };

/** What the back office wants to know about the sale: campaign, agents, and where the customer comes from. */
@customElement('completion-step')
export class CompletionStep extends View {
  @state() private campaigns: Options = [];

  override async initialize(): Promise<void> {
    completion.value = opened(completion.value, draft.value, seller());
    this.campaigns = await idContrHlv_getCampagne();
  }

  protected override render(): TemplateResult {
    return html`
      <div class="columns">
        <section class="panel-body">
          ${choiceField({
            id: 'idCampagnaFinale', label: text('mob.Cohv_Campagna'), clearable: true, value: completion.value.campaign, options: this.campaigns, set: (campaign) => set({ campaign }),
          })}
          ${origin()}
        </section>
        <section class="panel-body">${agents()}</section>
      </div>`;
  }
}

function agents(): TemplateResult {
  const { split, agents } = completion.value;
  const isSplit = split === 'S';
  return html`
    <h3 class="section"><strong>${text('mob.Cohv_CatenePercentuali')}</strong></h3>
    ${switchField({
      label: text('mob.Cohv_DomandaSplitSiN'), value: isSplit, set: (isSplit) => { completion.value = withSplit(completion.value, isSplit ? 'S' : 'N', seller()); },
    })}
    ${(isSplit ? agents : agents.slice(0, 1)).map((agent, i) => agentFields(agent, i, isSplit))}
    ${isSplit ? html`
      <div class="line"><span></span>${amountField({ label: text('mob.Cohv_Totale'), percent: true, value: sharedOut(completion.value) })}</div>` : nothing}`;
}

/** The fields of an agent. Without a split the seller has everything. */
function agentFields({ name, share }: Agent, index: number, isSplit: boolean): TemplateResult {
  const setAgent = (change: Partial<Agent>): void => set({ agents: completion.value.agents.map((agent, i) => (i === index ? { ...agent, ...change } : agent)) });
  return html`
    <div class="line">
      ${textField({ label: `${text('mob.G_Agente')} ${index + 1}`, value: name, set: isSplit ? (name) => setAgent({ name }) : undefined })}
      ${amountField({ label: '%', percent: true, value: share, set: isSplit ? (share) => setAgent({ share }) : undefined })}
    </div>`;
}

/** Where the customer comes from. Only a new one is asked. */
function origin(): TemplateResult {
  const { position, referred, hotel } = completion.value;
  return html`
    ${choiceField({
      id: 'idContHlvPosizCliente', label: text('mob.Cohv_PosizioneCliente'), value: position, options: positions(completion.value),
      set: isKnown(completion.value) ? undefined : (position) => set({ position: position as Completion['position'] }),
    })}
    ${position === 'riferito' ? switchField({
      label: text('mob.Cohv_VieneDaDilloAUnAmico'), value: referred === 'S', set: (isReferred) => set({ referred: isReferred ? 'S' : 'N' }),
    }) : nothing}
    ${position === 'riferito' && referred === 'S' ? html`
      <div class="fields">
        <ion-input class="field long" label="${text('mob.Cohv_CognomeNome')} *" label-placement="stacked" ${bind(completion, 'friend')}></ion-input>
        ${choiceField({
          label: `${text('mob.Cohv_Struttura')} *`, value: hotel, options: setup.value.hotels.map(({ cod, desc }) => [cod!, desc ?? '']),
          set: (hotel) => set({ hotel: String(hotel) }),
        })}
        <amount-field label="${text('mob.Cohv_TariffaAlberghiera')} *" unit="€" ${bind(completion, 'fee')}></amount-field>
      </div>` : nothing}`;
}
