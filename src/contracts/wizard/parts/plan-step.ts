import { html, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { big, formatted, type Amount } from '#base/amount.ts';
import { shortDate } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { amount } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import { amountField, choiceField } from '../../parts/fields.ts';
import type { PaymentPlanRow } from '../../rules/contract.ts';
import { idContHlv_optionsTpPag } from '../../rules/payment-types.ts';
import { PERSONAL } from '../../rules/price/without-plan.ts';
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
    return choiceField({
      label: `${shortDate(dscadmilli)}${sn_acconto === 'S' ? ` - ${text('mob.Cohv_Acconto')}` : ''}`, clearable: true, value: cod_tp_pag ?? '', options,
      set: (type) => change({ righePag: draft.value.righePag!.map((other) => (other === row ? { ...row, cod_tp_pag: String(type) || null } : other)) }),
    });
  }

  private downPayment({ iscad }: PaymentPlanRow): TemplateResult {
    return amountField({
      id: 'idAccontoPianoPagamenti', label: text('mob.Cohv_Acconto'), value: iscad,
      set: draft.value.righePag!.length > 1 ? (typed) => act(() => setDownPayment(typed ?? iscad)) : undefined,
    });
  }
}

/** Takes another down payment. It can't be lower than the usual one, and what it adds is taken off the second instalment. All are paid as the user has chosen. */
async function setDownPayment(typed: Amount): Promise<void> {
  const [lowest, highest] = await idC_getPrimaSecondaRata(db, draft.value);
  if (big(typed).gt(big(highest))) throw new Failure(`${text('mob.Doc_AccontoSuperioreLimite')} : ${formatted(highest)}`);
  if (big(typed).lt(big(lowest))) throw new Failure(`${text('mob.Doc_AccontoInferioreLimite')} : ${formatted(lowest)}`);
  const [before, plan] = [draft.value.righePag!, await idC_elaboraDatePagamentiScad(db, draft.value, typed)];
  change({ righePag: plan && plan.map((row, i) => ({ ...row, ...(before[i] && { cod_tp_pag: before[i].cod_tp_pag }) })) });
}
