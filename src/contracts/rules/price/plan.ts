// The payment plan that belongs to a payment code, and when a contract needs another one.
import type Big from 'big.js';
import { big, rounded, type Amount } from '#base/amount.ts';
import type { PagamentiScadRow } from '#database/rows.ts';
import { isMandate, type ContractData, type PaymentPlanRow } from '../contract.ts';
import { sum } from './money.ts';

/** A payment term: the days after the term before it, and its part of the total in percent. */
export type Term = Pick<PagamentiScadRow, 'n_giorni_scad' | 'peso_imp_scad' | 'tp_d_scadenza' | 'cod_tipo_pag' | 'des_tipo_pag'>;

/** The amount that a term has without a typed down payment. A term that doesn't exist has none. */
const usual = (total: Amount, term?: Term): Big => big(rounded(big(total).times(big(term?.peso_imp_scad ?? null)).div(100)));

/** The lowest and the highest down payment. What it adds to the first instalment is taken off the second. Two halves of an odd cent are more than the total. */
export function downPayments(terms: readonly Term[], total: Amount): [lowest: Amount, highest: Amount] {
  const [first, second] = [usual(total, terms[0]), usual(total, terms[1])];
  const both = first.plus(second);
  return [rounded(first), both.gt(big(total)) ? total : rounded(both)];
}

/** The plan for these terms. All days count from the signing of the contract, and the last instalment takes the rest of the total. */
export function standardPlan(terms: readonly Term[], { total, signed, downPayment = null }: { total: Amount; signed: number; downPayment?: Amount | null }): PaymentPlanRow[] {
  const more = terms.length > 1 && big(downPayment).gt(0) ? big(downPayment).minus(usual(total, terms[0])) : big(0);
  let days = 0;
  let rest = big(total);
  return terms.map((term, i) => {
    days += term.n_giorni_scad ?? 0;
    const own = usual(total, term).plus(i === 0 ? more : i === 1 ? more.neg() : 0);
    const amount = i === terms.length - 1 ? rest : own;
    rest = rest.minus(amount);
    return {
      dscadmilli: dueDate(signed, days, term.tp_d_scadenza), iscad: rounded(amount), cod_tp_pag: term.cod_tipo_pag,
      cod_tp_pag_orig: term.cod_tipo_pag, des_tp_pag_orig: term.des_tipo_pag,
    };
  });
}

/** The day that is so many days later; 30 days count as a month. For kind 2 it is the last day of the month before. */
export function dueDate(start: number, days: number, kind: Amount | null): number {
  const from = new Date(start);
  const [year, month, day] = [from.getFullYear(), from.getMonth(), from.getDate()];
  const due = new Date(year, month, day + days);
  if (days % 30 === 0) due.setFullYear(year, month + days / 30, Math.min(day, new Date(year, month + days / 30 + 1, 0).getDate()));
  return Number(kind) === 2 ? new Date(due.getFullYear(), due.getMonth(), 0).getTime() : due.getTime();
}

/** Whether the instalments of a contract are what the customer has to pay. */
export const addsUp = ({ righePag, tot_imp }: ContractData): boolean => sum((righePag ?? []).map(({ iscad }) => iscad)).eq(big(tot_imp ?? null));

/** Whether a contract needs another payment plan: the present one doesn't add up to the total, or is missing. Without terms a payment code needs none. */
export function needsPlan(contract: ContractData, hasTerms: boolean): boolean {
  const { cod_pag, righePag } = contract;
  const fits = righePag?.length ? addsUp(contract) : !hasTerms;
  return !isMandate(contract) && !(cod_pag && fits);
}
