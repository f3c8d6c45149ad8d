/*
 * Builds a payment plan in three stages that share one `plan` object in state. The user first sets
 * the days of the down payments, then the optional instalments, and then the amounts, while the
 * earlier choices stay visible beside the later stages. `confirm` moves forward and the edit
 * buttons in `settled` move back. Changes go through `set`, which replaces the plan, and the
 * contract hears of it when `takePlan` runs at the end.
 */
import { alertCircleOutline, createOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { big, formatted, rounded } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { pageHead } from '#ui/page-head.ts';
import { amount, icon, iconButton, listRow, value } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { amountField, choiceField, dayField } from '../../parts/fields.ts';
import { idContHlv_optionsTpPag } from '../../rules/payment-types.ts';
import { sum } from '../../rules/price/money.ts';
import { daysFor, instalment, lastOf, monthsUntilPaid, mostInstalments } from '../../rules/price/personal-plan.ts';
import { canHaveDiscount, faultIn, instalmentsOf, isComplete, limits, noInstalments, takePlan, valueOf, type DownPaymentDraft, type PlanDraft } from '../plan-draft.ts';

declare global {
  interface Elements { idContrCreaPianoPag: PersonalPlan }
}

/**
 * In percent. The label shows this bound and the setter of the discount enforces it: 7 typed
 * becomes 5.
 */
const MOST_DISCOUNT = 5;

/** The user's own payment plan: first the days of the down payments, then the instalments after them, and last all amounts. */
@screen('idContrCreaPianoPag')
export class PersonalPlan extends Screen {
  @state() private stage: 'days' | 'instalments' | 'amounts' = 'days';
  @state() private plan: PlanDraft = { ...noInstalments, downPayments: [] };
  /** How the down payments are paid unless the user chooses another way for one of them. */
  @state() private type = '';

  /**
   * Makes a new object instead of changing the old one, because lit compares state by identity and
   * would not render after a change in place.
   */
  private set(change: Partial<PlanDraft>): void {
    this.plan = { ...this.plan, ...change };
  }

  private setDownPayment(index: number, change: Partial<DownPaymentDraft>): void {
    this.set({ downPayments: this.plan.downPayments.map((each, i) => (i === index ? { ...each, ...change } : each)) });
  }

  protected override render(): TemplateResult {
    const { plan, stage } = this;
    // A stage can be confirmed once its own part is filled in: at least one down payment and a
    // date for each, then either no instalments at all or a first day for them, then whatever
    // `isComplete` asks for. Later code relies on this, for `settled` and `amounts` read the dates
    // without checking for null.
    const isReady = {
      days: plan.downPayments.length > 0 && plan.downPayments.every(({ date }) => date), instalments: plan.count === 0 || plan.from, amounts: isComplete(plan),
    }[stage];
    const confirm = { days: 'mob.Cohv_ConfermaRateAcconto', instalments: 'mob.Cohv_ConfermaRateIntermedie', amounts: 'mob.Cohv_ConfermaPianoPagamenti' } as const;
    return html`
      ${pageHead(text('mob.Cohv_PianoPagamentiPers'), { ids: { back: 'idContrCreaPianoPagBack' } })}
      <div class="scroll">${stage === 'days' ? this.days() : html`
        <div class="columns">
          <section class="panel-body">${this.settled()}</section>
          <section class="panel-body">${stage === 'instalments' ? this.instalments() : this.amounts()}</section>
        </div>`}
      </div>
      <footer class="foot"><div class="panel-foot end">
        ${stage === 'amounts' ? this.rest() : nothing}
        <button type="button" class="btn main" ?disabled=${!isReady} @click=${this.confirm}>${text(confirm[stage])}</button>
      </div></footer>`;
  }

  /**
   * Choosing a number of down payments builds the list anew, so going from 3 to 2 also drops the
   * dates and amounts entered so far. Choosing a type overwrites that of each down payment and is
   * remembered for lists built later.
   */
  private days(): TemplateResult {
    const { downPayments } = this.plan;
    return html`
      <div class="panel-body">
        <h3 class="section"><strong>${text('mob.Cohv_RateAcconto')}</strong></h3>
        <div class="fields">
          ${choiceField({
            id: 'creaPianoNrRateAccSel', label: text('mob.Cohv_NrDateAcconto'), value: downPayments.length || '',
            options: [1, 2, 3, 4, 5, 6].map((count) => [count, String(count)]),
            set: (count) => this.set({ downPayments: Array.from({ length: Number(count) }, () => ({ date: null, amount: null, type: this.type })) }),
          })}
          ${typeField(text('mob.Cohv_TipoPagamento'), this.type, (type) => {
            this.type = type;
            this.set({ downPayments: downPayments.map((each) => ({ ...each, type })) });
          })}
        </div>
        ${downPayments.length === 0 ? nothing : html`
          <h3 class="section">${text('mob.Cohv_DateRateAcconto')}</h3>
          <div class="fields">${downPayments.map((_, i) => this.day(i))}</div>`}
      </div>`;
  }

  private day(index: number): TemplateResult {
    const dates = this.plan.downPayments.map(({ date }) => date);
    const [min, max] = daysFor(index, dates, limits());
    // A day can be set once the one before it is known. With the first of three dates filled in,
    // the first two fields have a setter and the third has none.
    return dayField({
      label: `${text('mob.Cohv_Acconto')} ${index + 1}`, value: dates[index]!, min, max,
      set: index === 0 || dates[index - 1] ? (date) => this.setDownPayment(index, { date }) : undefined,
    });
  }

  /** What is decided already, with buttons to change it. */
  private settled(): TemplateResult {
    const { plan, stage } = this;
    const rest = instalmentsOf(plan);
    const days = plan.downPayments.map(({ date }) => dateText(date!)).join(' - ');
    const edit = (change: () => void): TemplateResult => iconButton(createOutline, text('mob.Cohv_Modifica'), change);
    // Going back to the days resets the instalments as well, because their first day may not lie
    // before the last down payment. Going back to the instalments keeps what was entered there.
    return html`
      <div class="card read">
        ${listRow({
          title: `${text('mob.Cohv_RateAcconto')}: ${plan.downPayments.length}`, lines: [days],
          end: edit(() => { this.set(noInstalments); this.stage = 'days'; }),
        })}
        ${stage === 'instalments' ? nothing : listRow({
          title: `${text('mob.Cohv_RateIntermedie')}: ${plan.count}`,
          lines: [rest ? `${text(periods[rest.months])} ${text('mob.G_Dal')} ${dateText(rest.from)} ${text('mob.G_Al')} ${dateText(lastOf(rest))}` : ''],
          end: edit(() => { this.stage = 'instalments'; }),
        })}
      </div>
      ${stage === 'instalments' ? nothing : this.sums()}`;
  }

  /**
   * The instalments are worth what the down payments leave: a plan value of 10,000 with 3,000 paid
   * down shows 7,000. That line is left out when there are no instalments.
   */
  private sums(): TemplateResult {
    const paid = sum(this.plan.downPayments.map((each) => each.amount));
    const total = valueOf(this.plan);
    return html`
      <dl class="values card sums">
        ${value(text('mob.Cohv_ValoreContratto'), amount(formatted(total), '€'))}
        ${value(text('mob.Cohv_TotaleRateAcconto'), amount(formatted(rounded(paid)), '€'))}
        ${this.plan.count ? value(text('mob.Cohv_ValoreRateIntermedie'), amount(formatted(rounded(big(total).minus(paid))), '€')) : nothing}
      </dl>`;
  }

  /**
   * The fields appear one after the other: the period first, then the number, whose maximum
   * depends on the period, then the first day and the type. Choosing another period therefore
   * discards the number and the first day.
   */
  private instalments(): TemplateResult {
    const { plan } = this;
    const { count, months, from, discount } = plan;
    const most = months ? mostInstalments[months] : 0;
    return html`
      <h3 class="section"><strong>${text('mob.Cohv_RateIntermedie')}</strong></h3>
      <div class="fields">
        ${choiceField({
          id: 'idCreaPianoPeriodicRateSel', look: 'long', label: text('mob.Cohv_PeriodicRateInterm'), clearable: true, value: months || '',
          options: ([1, 3, 6] as const).map((each) => [each, text(periods[each])]),
          set: (months) => this.set({ ...noInstalments, months: Number(months) as PlanDraft['months'] }),
        })}
        ${months ? html`
          <numpad-field id="idCreaPianoNrRateIntermNumpad" label="${text('mob.Cohv_NrRateIntermedie')} (MAX: ${most})" .value=${live(count)}
            @ionChange=${({ target }: Event) => this.count(Number((target as HTMLInputElement).value), most)}></numpad-field>` : nothing}
        ${count ? html`
          ${dayField({
            id: 'idCreaPianoDataInizRateInterm', label: text('mob.Cohv_DataInizRateInterm'), value: from, min: plan.downPayments.at(-1)!.date!,
            set: (from) => attempt(async () => this.begin(from)),
          })}
          ${typeField(text('mob.Cohv_TipoPagamento'), plan.type, (type) => this.set({ type }))}` : nothing}
        ${canHaveDiscount(plan) ? amountField({
          id: 'creaPianoSconto', percent: true, label: `${text('mob.Cohv_ScontoPagamento')} (MAX: ${MOST_DISCOUNT} %)`, value: discount,
          set: (typed) => this.set({ discount: rounded(big(Math.min(MOST_DISCOUNT, Number(typed)))) }),
        }) : nothing}
      </div>`;
  }

  /**
   * Cuts the typed number to a whole one between 0 and `most`: with a maximum of 12, 20 becomes 12
   * and 7.9 becomes 7. If the count was 12 already, the state stays the same while the field shows
   * 20; `live` compares with the field itself and so writes the 12 back. The first day is cleared
   * because another number moves the last instalment.
   */
  private count(typed: number, most: number): void {
    this.set({ count: Math.max(0, Math.min(most, Math.floor(typed))), from: null });
  }

  /** Takes the day of the first instalment, unless the last one would be too late. */
  private begin(from: number | null): void {
    // The day has to be in the plan before the check, since `instalmentsOf` works out the
    // instalments from the plan. The discount starts again with each new first day.
    this.set({ from, discount: noInstalments.discount });
    const { signed, months } = limits();
    const rest = instalmentsOf(this.plan);
    // A plan that ends exactly at the limit is still accepted.
    if (!rest || monthsUntilPaid(signed, rest) <= months) return;
    // Taken back before the failure is thrown, so that the confirm button stays disabled: with a
    // count and no first day the stage is not ready.
    this.set({ from: null });
    throw new Failure(`${text('mob.Cohv_maxMesiPagamSuperato')} ( ${months} ${text('mob.Cohv_mesi')} )`);
  }

  /**
   * Amounts are typed for the down payments, while that of an instalment is calculated from the
   * value of the plan and the down payments. Those without an amount yet are left out of the
   * calculation: 1,000 and null count as 1,000 alone.
   */
  private amounts(): TemplateResult {
    const { plan } = this;
    const rest = instalmentsOf(plan);
    const fault = faultIn(plan);
    return html`
      <h3 class="section"><strong>${text('mob.Cohv_ImportiRateAcco')}</strong></h3>
      ${plan.downPayments.map((each, i) => html`
        <div class="line">
          ${typeField(dateText(each.date!), each.type, (type) => this.setType(i, type))}
          ${amountField({ label: `${text('mob.Cohv_Acconto')} ${i + 1}`, value: each.amount, set: (amount) => this.setDownPayment(i, { amount }) })}
        </div>`)}
      ${fault ? html`<p class="problem" role="alert">${icon(alertCircleOutline)}${text(fault)}</p>` : nothing}
      ${rest ? html`
        <h3 class="section"><strong>${text('mob.Cohv_RateIntermedie')}</strong></h3>
        <div class="line">
          ${typeField(`${dateText(rest.from)} - ${dateText(lastOf(rest))}`, plan.type, (type) => this.set({ type }))}
          ${amount(`${rest.count} × ${formatted(instalment(valueOf(plan), plan.downPayments.flatMap((each) => each.amount ?? []), rest.count))}`, '€')}
        </div>` : nothing}`;
  }

  /** The type that is chosen first is that of all payments without one. */
  private setType(index: number, type: string): void {
    // A type chosen here also goes to the payments that have none, and to the instalments if
    // theirs is open. If the third of three down payments has 'BN' and the others nothing,
    // choosing 'AS' for the first gives 'AS', 'AS', 'BN'.
    const { downPayments, type: others } = this.plan;
    this.set({ downPayments: downPayments.map((each, i) => ({ ...each, type: i === index ? type : each.type || type })), type: others || type });
  }

  /** What is missing to the value of the contract. Instalments take all of it. */
  private rest(): TemplateResult {
    const { plan } = this;
    // Without instalments, down payments of 900 on a value of 10,000 leave 9,100.
    const missing = plan.count ? big(0) : big(valueOf(plan)).minus(sum(plan.downPayments.map((each) => each.amount)));
    // Anything but exactly zero gets the other look, also a negative rest when the down payments
    // exceed the value.
    const look = missing.eq(0) ? 'total' : 'total below';
    return html`<div class="totals"><div><span>${text('mob.Imp_TotResiduo')}</span>${amount(formatted(rounded(missing)), '€', look)}</div></div>`;
  }

  private readonly confirm = (): Promise<void> => act(async () => {
    if (this.stage === 'amounts') {
      // Awaited before the screen closes: if the plan cannot be taken over, the screen stays open
      // with everything the user entered.
      await takePlan(db, this.plan);
      this.close();
    } else this.stage = this.stage === 'days' ? 'instalments' : 'amounts';
  });
}

/**
 * The class reads this constant and `periods` inside its methods, so they may stand below it as
 * long as nothing is rendered while the module loads.
 */
const typeField = (label: string, value: string, set: (type: string) => void): TemplateResult =>
  choiceField({ label, value, options: idContHlv_optionsTpPag, set: (type) => set(String(type)) });

/**
 * The keys are the months between two instalments. The Record type makes the compiler ask for a
 * text as soon as another period is allowed.
 */
const periods: Readonly<Record<1 | 3 | 6, TextKey>> = { 1: 'mob.Cohv_Mensili', 3: 'mob.Cohv_Trimestrali', 6: 'mob.Cohv_Semestrali' };
