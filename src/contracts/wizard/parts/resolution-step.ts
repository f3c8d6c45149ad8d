import { html, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { formatted } from '#base/amount.ts';
import { text, type TextKey } from '#base/texts.ts';
import { amount } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import { amountField, choiceField, dayField } from '../../parts/fields.ts';
import { contractQuotaRow } from '../../quotas/parts/quota-row.ts';
import type { QuotaRow } from '../../rules/contract.ts';
import { valueOf } from '../../rules/price/trade-in.ts';
import { withContractNumber, withTerms, type Terms } from '../../rules/resolution.ts';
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
        ${quotas.map(({ row, index }) => quotaFields(row, index))}`)}
    </div>`;
  }
}

function quotaFields(row: QuotaRow, index: number): TemplateResult {
  const label = (key: TextKey): string => `${text(key)} *`;
  const set = (terms: Partial<Terms>): void => { draft.value = withTerms(draft.value, index, terms); };
  // While the number is typed, it can be that of another contract, whose terms would be taken over.
  const takeNumber = ({ target }: Event): void => { draft.value = withContractNumber(draft.value, index, (target as HTMLInputElement).value.trim()); };
  return html`
    <div class="card read">${contractQuotaRow(row, amount(formatted(valueOf(row)), '€'))}</div>
    <div class="fields">
      ${choiceField({
        label: label('mob.Cohv_RisoluzioneContratto'), value: row.risol_contr_perm ?? '', options: [['T', text('mob.Cohv_Totale')], ['P', text('mob.Cohv_Parziale')]],
        set: (kind) => set({ risol_contr_perm: String(kind) }),
      })}
      <ion-input class="field" label=${label('mob.Cohv_NumeroContratto')} label-placement="stacked" .value=${row.num_contr_perm ?? ''}
        @ionChange=${takeNumber}></ion-input>
      ${amountField({ label: label('mob.Cohv_TotContratto'), value: row.tot_contr_perm ?? null, set: (tot_contr_perm) => set({ tot_contr_perm }) })}
      ${dayField({ label: label('mob.Cohv_DataContratto'), value: row.data_contr_perm ?? null, set: (data_contr_perm) => set({ data_contr_perm }) })}
    </div>`;
}
