import { html, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { big, formatted, type Amount } from '#base/amount.ts';
import { shortDate } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { amount } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import '../../parts/amount-field.ts';
import type { AmountField } from '../../parts/amount-field.ts';
import type { PaymentPlanRow } from '../../rules/contract.ts';
import { idContHlv_optionsTpPag } from '../../rules/payment-types.ts';
import { PERSONAL } from '../../rules/price/personal.ts';
import { change, draft } from '../draft.ts';
import { idC_elaboraDatePagamentiScad, idC_getPrimaSecondaRata } from '../plan.ts';

/** The payment plan. The user chooses how each instalment is paid, and can raise the down payment. */
@customElement('plan-step')
export class PlanStep extends View {
  override async initialize(): Promise<void> {
    if (!draft.value.righePag) change({ righePag: await idC_elaboraDatePagamentiScad(db, draft.value) });
  }

  protected override render(): TemplateResult {
    const { righePag, cod_pag } = draft.value;
    return html`<div class="panel-body">
      ${(righePag ?? []).map((row, i) => html`
        <div class="line">${this.type(row)}${i === 0 && cod_pag !== PERSONAL ? this.downPayment(row) : amount(formatted(row.iscad), '€')}</div>`)}
    </div>`;
  }

  private type(row: PaymentPlanRow): TemplateResult {
    const { dscadmilli, cod_tp_pag, cod_tp_pag_orig, des_tp_pag_orig, sn_acconto } = row;
    const isKnown = !cod_tp_pag_orig || idContHlv_optionsTpPag.some(([code]) => code === cod_tp_pag_orig);
    const options: Options = [...idContHlv_optionsTpPag, ...(isKnown ? [] : [[cod_tp_pag_orig, des_tp_pag_orig || cod_tp_pag_orig] as const])];
    return html`
      <select-field label="${shortDate(dscadmilli)}${sn_acconto === 'S' ? ` - ${text('mob.Cohv_Acconto')}` : ''}" clearable .value=${cod_tp_pag ?? ''} .options=${options}
        @ionChange=${({ target }: Event & { target: SelectField }) => {
          change({ righePag: draft.value.righePag!.map((other) => (other === row ? { ...row, cod_tp_pag: String(target.value) || null } : other)) });
        }}></select-field>`;
  }

  private downPayment({ iscad }: PaymentPlanRow): TemplateResult {
    return html`
      <amount-field id="idAccontoPianoPagamenti" label=${text('mob.Cohv_Acconto')} unit="€" ?disabled=${draft.value.righePag!.length === 1} .amount=${live(iscad)}
        @ionChange=${({ target }: Event & { target: AmountField }) => this.setDownPayment(target, iscad)}></amount-field>`;
  }

  /** Takes another down payment. It can't be lower than the usual one, and what it adds is taken off the second instalment. */
  private async setDownPayment(field: AmountField, before: Amount): Promise<void> {
    const typed = field.amount ?? before;
    field.amount = before; // until it is accepted
    if (!big(typed).eq(big(before))) await act(async () => {
      const [lowest, highest] = await idC_getPrimaSecondaRata(db, draft.value);
      if (big(typed).gt(big(highest))) throw new Failure(`${text('mob.Doc_AccontoSuperioreLimite')} : ${formatted(highest)}`);
      if (big(typed).lt(big(lowest))) throw new Failure(`${text('mob.Doc_AccontoInferioreLimite')} : ${formatted(lowest)}`);
      change({ righePag: await idC_elaboraDatePagamentiScad(db, draft.value, typed) });
    });
  }
}
