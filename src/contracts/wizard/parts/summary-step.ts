import { createOutline, lockClosedOutline, lockOpenOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { big, formatted, rounded, type Amount } from '#base/amount.ts';
import { dayOf } from '#base/dates.ts';
import { text, type TextKey } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { askText, idOrd_openConfirm } from '#ui/dialogs.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { amount, icon, iconButton, value } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import { amountField, choiceField, dayField } from '../../parts/fields.ts';
import { isMandate, type ContractData } from '../../rules/contract.ts';
import { conditionsOf } from '../../rules/price/conditions.ts';
import { discounted } from '../../rules/price/money.ts';
import { recognised, sumsOf } from '../../rules/price/pricing.ts';
import { withSaleTotal, withTradeInTotal } from '../../rules/price/typed-totals.ts';
import { PERSONAL, withoutPlan } from '../../rules/price/without-plan.ts';
import { change, draft, reprice, setup } from '../draft.ts';
import { saveDraft } from '../save.ts';
import { checkUnlockCode, randomKey } from '../unlock.ts';
import { discountField } from './discount-field.ts';
import { hotelSummaries } from './hotel-summary.ts';

/** What the contract costs, with its discounts, its payment code and the day of its signing. */
@customElement('summary-step')
export class SummaryStep extends View {
  /** Whether the back office has allowed the user to type the totals. */
  @state() private unlocked = false;
  private readonly key = randomKey();

  override initialize(): void {
    if (!draft.value.dt_ord) change({ dt_ord: dayOf(Date.now()) });
  }

  protected override render(): TemplateResult {
    const { dt_ord, CANTHV } = draft.value;
    const year = new Date().getFullYear();
    return html`
      <div class="columns">
        <section class="panel-body">${hotelSummaries()}</section>
        <section class="panel-body">
          <h3 class="section"><strong>${text(isMandate(draft.value) ? 'mob.Cohv_Mandato' : 'mob.Cohv_Contratto')}</strong></h3>
          ${isMandate(draft.value) ? nothing : this.payment()}
          <div class="line">
            ${dayField({
              id: 'idContrHlvRiepilogoDataStipula', label: text('mob.Cohv_DataStipula'), value: dt_ord ?? null,
              min: new Date(year, 0).getTime(), max: new Date(year + 1, 11, 31).getTime(),
              set: this.isPersonal ? undefined : (dt_ord) => { draft.value = withoutPlan({ ...draft.value, dt_ord }); },
            })}
            ${isMandate(draft.value) || !CANTHV ? this.lock() : nothing}
          </div>
          ${this.totals()}
        </section>
      </div>`;
  }

  private get isPersonal(): boolean {
    return draft.value.cod_pag === PERSONAL;
  }

  private payment(): TemplateResult {
    const { cod_pag, des_pag, p_sco1, p_sco2, CANTHV } = draft.value;
    const { payments, paymentDiscount, siteDiscount } = conditionsOf(draft.value, setup.value);
    const options: Options = this.isPersonal ? [[PERSONAL, des_pag || text('mob.Cohv_PianoPagamentiPers')]]
      : payments.map((code) => [code.cod_pag!, code.des_pag ?? '']);
    const take = (fields: Partial<ContractData>): void => reprice(withoutPlan({ ...draft.value, ...fields }));
    return html`
      <div class="line">
        ${choiceField({
          id: 'idContrHlvRiepilogoPagSelect', label: `${text('mob.Cohv_TipoPagamento')}*`, clearable: true, value: cod_pag ?? '', options,
          set: this.isPersonal ? undefined : (code) =>
            take({ cod_pag: String(code) || null, des_pag: options.find(([option]) => option === code)?.[1] ?? null, p_sco1: rounded(big(0)) }),
        })}
        ${iconButton(createOutline, text('mob.Cohv_PianoPagamentiPers'), this.makePlan, '')}
      </div>
      ${discountField({ label: 'mob.Cohv_ScontoPagamento', now: p_sco1, most: paymentDiscount, set: (discount) => take({ p_sco1: discount }) })}
      ${CANTHV ? html`
        <div class="line">
          ${discountField({ label: 'mob.Cohv_ScontoTersoVivo', now: p_sco2, most: siteDiscount, set: (discount) => take({ p_sco2: discount }) })}${this.lock()}
        </div>` : nothing}`;
  }

  private lock(): TemplateResult {
    return html`
      <button type="button" class="btn" aria-label=${text('mob.Cohv_ForzaOperazione')} ?disabled=${this.unlocked || this.isPersonal} @click=${this.unlock}>
        ${icon(this.unlocked ? lockOpenOutline : lockClosedOutline)}
      </button>`;
  }

  private totals(): TemplateResult {
    const contract = draft.value;
    const { righeAcq, righeVen, p_sco1 } = contract;
    const sums = sumsOf(contract, conditionsOf(contract, setup.value).tradeInLimit);
    const sale = rounded(sums.sale);
    const tradeIn = rounded(recognised(sums, p_sco1));
    const tradeLabel = isMandate(contract) ? 'mob.Cohv_Totale' : 'mob.Cohv_TotaleRiconosciutoPerm';
    return html`
      ${this.mayTypeTotals && righeAcq.length > 0 ? this.total('mob.Cohv_TotaleVendita', sale, withSaleTotal) : nothing}
      ${this.mayTypeTotals && righeVen.length > 0 ? this.total(tradeLabel, tradeIn, withTradeInTotal) : nothing}
      <dl class="values card sums">
        ${righeAcq.length === 0 ? nothing : html`
          ${value(text('mob.Cohv_TotaleVendita'), amount(formatted(sale), '€'))}
          ${value(text('mob.Cohv_TotaleVenditaScontato'), amount(formatted(discounted(sale, p_sco1)), '€'))}`}
        ${righeVen.length === 0 ? nothing : value(text(tradeLabel), amount(formatted(tradeIn), '€'))}
      </dl>`;
  }

  private get mayTypeTotals(): boolean {
    return this.unlocked && !this.isPersonal;
  }

  /** A field for a total, which is spread over the prices. */
  private total(label: TextKey, now: Amount, spread: (contract: ContractData, total: Amount) => ContractData): TemplateResult {
    return amountField({ label: text(label), value: now, set: (typed) => { if (!big(typed).eq(0)) reprice(spread(draft.value, typed!)); } });
  }

  private readonly unlock = (): Promise<void> => attempt(async () => {
    const code = await askText(text('mob.Cohv_ForzaOperazione'), `${text('mob.Cohv_InserisciCodiceSblocco')} : ${this.key}`);
    if (!code) return;
    await checkUnlockCode(db, this.key, code);
    this.unlocked = true;
  });

  /** Lets the user make his own payment plan, or removes the one that he has made. */
  private readonly makePlan = async (): Promise<void> => {
    const question = this.isPersonal ? 'mob.Cohv_AttenzioneAzzerarePianoPag' : 'mob.Cohv_AttenzioneCrearePianoPag';
    if (!await idOrd_openConfirm(text('mob.G_Attenzione'), text(question))) return;
    if (!this.isPersonal) {
      return attempt(async () => {
        await open('idContrCreaPianoPag');
        if (this.isPersonal) this.unlocked = false;
      });
    }
    reprice(withoutPlan({ ...draft.value, cod_pag: null, des_pag: null, p_sco1: rounded(big(0)) }));
    await act(() => saveDraft(db));
  };
}
