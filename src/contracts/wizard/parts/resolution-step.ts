import { html, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { formatted } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { amount } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import '../../parts/amount-field.ts';
import type { AmountField } from '../../parts/amount-field.ts';
import { contractQuotaRow } from '../../quotas/parts/quota-row.ts';
import type { QuotaRow } from '../../rules/contract.ts';
import { valueOf } from '../../rules/price/trade-in.ts';
import { withContractNumber, withTerms } from '../../rules/resolution.ts';
import { draft } from '../draft.ts';

/** The earlier contracts of the quotas that are traded in. */
@customElement('resolution-step')
export class ResolutionStep extends View {
  protected override render(): TemplateResult {
    const hotels: Record<string, { row: QuotaRow; index: number }[]> = {};
    draft.value.righeVen.forEach((row, index) => (hotels[row.cod_hotel ?? ''] ??= []).push({ row, index }));
    return html`<div class="panel-body">
      ${Object.values(hotels).map((quotas) => html`
        <h3 class="section"><strong>${quotas[0]!.row.des_hotel}</strong></h3>
        ${quotas.map(({ row, index }) => this.quota(row, index))}`)}
    </div>`;
  }

  private quota(row: QuotaRow, index: number): TemplateResult {
    const set = (terms: Parameters<typeof withTerms>[2]): void => { draft.value = withTerms(draft.value, index, terms); };
    return html`
      <div class="card read">${contractQuotaRow(row, amount(formatted(valueOf(row)), '€'))}</div>
      <div class="fields">
        <select-field label="${text('mob.Cohv_RisoluzioneContratto')} *" .value=${row.risol_contr_perm ?? ''} .options=${[['T', text('mob.Cohv_Totale')], ['P', text('mob.Cohv_Parziale')]]}
          @ionChange=${({ target }: Event & { target: SelectField }) => set({ risol_contr_perm: String(target.value) })}></select-field>
        <ion-input class="field" label="${text('mob.Cohv_NumeroContratto')} *" label-placement="stacked" .value=${row.num_contr_perm ?? ''}
          @ionChange=${({ target }: Event & { target: HTMLIonInputElement }) => { draft.value = withContractNumber(draft.value, index, String(target.value).trim()); }}></ion-input>
        <amount-field label="${text('mob.Cohv_TotContratto')} *" unit="€" .amount=${row.tot_contr_perm ?? null}
          @ionChange=${({ target }: Event & { target: AmountField }) => set({ tot_contr_perm: target.amount })}></amount-field>
        <date-field label="${text('mob.Cohv_DataContratto')} *" .value=${row.data_contr_perm ?? null}
          @ionChange=${({ target }: Event & { target: DateField }) => set({ data_contr_perm: target.value })}></date-field>
      </div>`;
  }
}
