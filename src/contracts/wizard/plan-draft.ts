// The payment plan while the user makes it. It becomes that of the contract when he confirms it.
import { big, rounded, type Amount } from '#base/amount.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { conditionsOf } from '../rules/price/conditions.ts';
import { faultOf, isPaidSoon, mostMonths, personalPlan, type Instalments } from '../rules/price/personal-plan.ts';
import { sumsOf, toPay } from '../rules/price/pricing.ts';
import { PERSONAL } from '../rules/price/without-plan.ts';
import { draft, reprice, setup } from './draft.ts';
import { saveDraft } from './save.ts';

export interface DownPaymentDraft { readonly date: number | null; readonly amount: Amount | null; readonly type: string }

export interface PlanDraft {
  readonly downPayments: readonly DownPaymentDraft[];
  /** The number of instalments after them, the months from one to the next, and the day of the first one. */
  readonly count: number;
  readonly months: Instalments['months'] | 0;
  readonly from: number | null;
  readonly type: string;
  /** The discount for a plan that is paid soon. */
  readonly discount: Amount;
}

export const noInstalments = { count: 0, months: 0, from: null, type: '', discount: rounded(big(0)) } as const;

/** The instalments after the down payments, if there are any. */
export const instalmentsOf = ({ count, months, from, type }: PlanDraft): Instalments | undefined => (count && months && from ? { count, months, from, type } : undefined);

const conditions = (): ReturnType<typeof conditionsOf> => conditionsOf(draft.value, setup.value);

/** The day of the signing, and the months in which everything must be paid. */
export const limits = (): { signed: number; months: number } =>
  ({ signed: draft.value.dt_ord!, months: mostMonths(draft.value.righeAcq, conditions().endsWithQuotas) });

/** What is to be paid with this plan. */
export const valueOf = ({ discount }: PlanDraft): Amount => toPay(sumsOf(draft.value, conditions().tradeInLimit), discount);

/** Whether the plan ends so soon that there can be a discount for it. */
export const canHaveDiscount = (plan: PlanDraft): boolean =>
  conditions().allowsPaymentDiscount && isPaidSoon(draft.value.dt_ord!, plan.downPayments.at(-1)?.date ?? 0, instalmentsOf(plan));

const amounts = ({ downPayments }: PlanDraft): Amount[] => downPayments.flatMap(({ amount }) => amount ?? []);

/** What is missing to the value of the contract, and why the amounts don't fit. While one of them is missing only too high ones are a fault. */
export function faultIn(plan: PlanDraft): TextKey | undefined {
  const fault = faultOf(valueOf(plan), amounts(plan), plan.count);
  return amounts(plan).length === plan.downPayments.length || fault === 'mob.Cohv_TotRateSuperaValContratto' ? fault : undefined;
}

/** Whether everything is entered and fits. */
export const isComplete = (plan: PlanDraft): boolean =>
  plan.downPayments.every(({ amount, type }) => amount !== null && type) && (plan.count === 0 || Boolean(plan.type)) && !faultIn(plan);

/** Makes the plan that of the contract, and stores the contract. */
export async function takePlan(db: Sql, plan: PlanDraft): Promise<void> {
  const downPayments = plan.downPayments.map(({ date, amount, type }) => ({ date: date!, amount: amount!, type }));
  reprice({
    ...draft.value, cod_pag: PERSONAL, des_pag: text('mob.Cohv_PianoPagamentiPers'), p_sco1: plan.discount,
    righePag: personalPlan(valueOf(plan), downPayments, instalmentsOf(plan)),
  });
  await saveDraft(db);
}
