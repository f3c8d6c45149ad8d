// The payment plan that the user makes: some down payments, then equal instalments.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { TextKey } from '#base/texts.ts';
import type { PaymentPlanRow, QuotaRow } from '../contract.ts';
import { monthsLeft } from './conditions.ts';
import { sum } from './money.ts';

export interface DownPayment { readonly date: number; readonly amount: Amount; readonly type: string }

export interface Instalments {
  readonly count: number;
  /** The day of the first one, and the months from one to the next. */
  readonly from: number;
  readonly months: 1 | 3 | 6;
  readonly type: string;
}

/** The most instalments for each number of months between them. */
export const mostInstalments = { 1: 48, 3: 16, 6: 8 } as const;

/** The day that is so many months later. If the month has no such day, it is a day at the beginning of the next month. */
const monthsLater = (date: number, months: number): number => {
  const day = new Date(date);
  return day.setMonth(day.getMonth() + months);
};

/** The day of the last instalment. */
export const lastOf = ({ from, months, count }: Instalments): number => monthsLater(from, months * (count - 1));

/** The amount of each instalment, given what the customer has to pay. */
export const instalment = (value: Amount, downPayments: readonly Amount[], count: number): Amount => rounded(big(value).minus(sum(downPayments)).div(count));

/** The plan for what the customer has to pay. The last instalment takes the rest. */
export function personalPlan(value: Amount, downPayments: readonly DownPayment[], instalments?: Instalments): PaymentPlanRow[] {
  const row = (date: number, iscad: Amount, type: string, sn_acconto: 'S' | 'N'): PaymentPlanRow =>
    ({ dscadmilli: date, iscad, cod_tp_pag: type, cod_tp_pag_orig: type, sn_acconto });
  const first = downPayments.map(({ date, amount, type }) => row(date, amount, type, 'S'));
  if (!instalments?.count) return first;
  const { count, from, months, type } = instalments;
  const paid = downPayments.map(({ amount }) => amount);
  const each = instalment(value, paid, count);
  const last = rounded(big(value).minus(sum(paid)).minus(big(each).times(count - 1)));
  return [...first, ...Array.from({ length: count }, (_, i) => row(monthsLater(from, months * i), i < count - 1 ? each : last, type, 'N'))];
}

/** Why these down payments don't fit what the customer has to pay, given the number of instalments after them. */
export function faultOf(value: Amount, downPayments: readonly Amount[], count: number): TextKey | undefined {
  const rest = big(value).minus(sum(downPayments));
  if (rest.lt(0)) return 'mob.Cohv_TotRateSuperaValContratto';
  if (count > 0 && rest.eq(0)) return 'mob.Cohv_TotInfValContrattoConRateInterm';
  return count === 0 && rest.gt(0) ? 'mob.Cohv_TotSenzaRateIntermInfValContratto' : undefined;
}

/** The months in which everything must be paid. */
export const mostMonths = (quotas: readonly QuotaRow[], endsWithQuotas: boolean): number =>
  Math.min(52, endsWithQuotas ? monthsLeft(quotas, { 6: 9, 12: 27, 24: 27 }) : Infinity);

/** The first and the last day for a down payment: after the one before it, before the next one, and within the months in which everything must be paid. */
export function daysFor(index: number, dates: readonly (number | null)[], { signed, months }: { signed: number; months: number }): [first: number, last: number] {
  const daysLater = (date: number, days: number): number => new Date(date).setDate(new Date(date).getDate() + days);
  const [before, after] = [dates[index - 1], dates[index + 1]];
  return [before ? daysLater(before, 1) : signed, after ? daysLater(after, -1) : monthsLater(signed, months)];
}

/** The months from the signing of a contract until the last instalment. The month of the signing doesn't count. */
export function monthsUntilPaid(signed: number, instalments: Instalments): number {
  const [from, to] = [new Date(signed), new Date(lastOf(instalments))];
  const whole = from.getMonth() === to.getMonth() && to.getDate() >= from.getDate() ? 1 : 0;
  return 12 * (to.getFullYear() - from.getFullYear()) + to.getMonth() - from.getMonth() - 1 + whole;
}

/** Whether everything is paid within six months of the signing, so that there can be a discount. */
export const isPaidSoon = (signed: number, lastDownPayment: number, instalments?: Instalments): boolean =>
  Math.max(lastDownPayment, instalments?.count ? lastOf(instalments) : 0) < monthsLater(signed, 6);
