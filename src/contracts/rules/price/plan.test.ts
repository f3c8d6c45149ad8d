/*
 * Checks payment plans, both those that follow from the terms of a payment code and those that the
 * user makes. The cases fix the amounts to the cent, the days at the ends of months, the bounds of
 * down payments and when a contract needs another plan. Days start as local midnights, since the
 * plans reckon in local dates.
 */
import { expect, test } from 'vitest';
import { dateText } from '#base/dates.ts';
import { daysFor, faultOf, monthsUntilPaid, personalPlan } from './personal-plan.ts';
import { downPayments, dueDate, standardPlan, needsPlan, type Term } from './plan.ts';
import { bought, euros, sale } from './sample.ts';

/**
 * Without the time JavaScript would read the text as midnight UTC, which is still the day before
 * in zones west of it.
 */
const day = (text: string): number => new Date(`${text}T00:00`).getTime();
const terms = (...weights: number[]): Term[] =>
  weights.map((weight) => ({ n_giorni_scad: 30, peso_imp_scad: euros(weight), tp_d_scadenza: null, cod_tipo_pag: 'BN', des_tipo_pag: 'Bonifico' }));

test.each([
  ['by weight', 1000, [30, 30, 40], undefined, [300, 300, 400]],
  ['the down payment comes off the second', 1000, [30, 30, 40], 400, [400, 200, 400]],
  ['the last one takes the rest', 1000, [33.33, 33.33, 33.33], undefined, [333.3, 333.3, 333.4]],
  ['a single one takes all', 850.4, [50], 100, [850.4]],
  ['the lowest down payment changes nothing', 850.4, [33.33, 33.33, 33.34], 283.44, [283.44, 283.44, 283.52]],
])('instalments: %s', (_, total, weights, downPayment, amounts) => {
  const plan = standardPlan(terms(...weights), { total: euros(total), signed: day('2025-01-31'), downPayment: downPayment ? euros(downPayment) : null });
  expect(plan.map(({ iscad }) => iscad)).toEqual(amounts);
});

test('the bounds of a down payment are in cents, and never more than the total', () => {
  expect(downPayments(terms(33.33, 33.33, 33.34), euros(850.4))).toEqual([283.44, 566.88]);
  // Half of 100.01 rounds up to 50.01. Twice that is 100.02, so the total is the bound.
  expect(downPayments(terms(50, 50), euros(100.01))).toEqual([50.01, 100.01]);
});

// Multiples of 30 move by months and stop at the month's last day, while 45 days are counted
// singly. Kind 2 then goes back to the end of the month before: 24/04 becomes 31/03.
test.each([
  ['2025-01-31', 30, null, '28/02/2025'], ['2024-01-31', 30, null, '29/02/2024'], ['2025-01-31', 30, 2, '31/01/2025'], ['2025-03-10', 45, null, '24/04/2025'],
  ['2025-03-10', 45, 2, '31/03/2025'], ['2025-11-30', 90, null, '28/02/2026'], ['2025-03-10', 0, null, '10/03/2025'],
])('%s and %s days (kind %s) is %s', (start, days, kind, due) => expect(dateText(dueDate(day(start), days, kind === null ? null : euros(kind)))).toBe(due));

test('a plan that the user makes: the last instalment takes the rest, and a missing day runs on into the next month', () => {
  const down = [100, 50].map((amount, i) => ({ date: day(`2025-01-1${i}`), amount: euros(amount), type: 'AS' }));
  const plan = personalPlan(euros(1000), down, { count: 12, from: day('2025-01-31'), months: 1, type: 'BN' });
  // The down payments leave 850. A twelfth is rounded to 70.83, and 850 - 11 * 70.83 = 70.87.
  expect(plan.map(({ iscad }) => iscad)).toEqual([100, 50, ...Array.from({ length: 11 }, () => 70.83), 70.87]);
  // Index 3 is the second instalment, after two down payments and the one of 31 January.
  expect(dateText(plan[3]!.dscadmilli)).toBe('03/03/2025');
  expect(personalPlan(euros(1000), down, { count: 1, from: day('2025-02-01'), months: 1, type: 'BN' }).at(-1)!.iscad).toBe(850);
});

test.each([
  [[1000], 0, undefined], [[600, 500], 0, 'mob.Cohv_TotRateSuperaValContratto'], [[1000], 3, 'mob.Cohv_TotInfValContrattoConRateInterm'],
  [[600], 0, 'mob.Cohv_TotSenzaRateIntermInfValContratto'], [[600], 3, undefined],
])('down payments of %s and %s instalments for 1000: %s', (amounts, count, fault) => expect(faultOf(euros(1000), amounts.map(euros), count)).toBe(fault));

// The day matters only in the calendar month of the signing: the 1st gives 12 - 1 = 11, the 20th
// one more. June 2029 gives 48 + 5 - 1 = 52.
test.each([['2026-01-01', 11], ['2026-01-20', 12], ['2029-06-15', 52]])('from 15/01/2025 to %s are %s months', (last, months) =>
  expect(monthsUntilPaid(day('2025-01-15'), { count: 1, from: day(last), months: 1, type: 'BN' })).toBe(months));

test('a down payment can be on the last day of the months in which everything must be paid, but not on the day of the next one', () => {
  const last = (dates: (number | null)[]) => dateText(daysFor(0, dates, { signed: day('2025-01-15'), months: 9 })[1]);
  expect([last([null]), last([null, day('2025-03-10')])]).toEqual(['15/10/2025', '09/03/2025']);
});

test('no document is made with a plan that does not fit', () => {
  const plan = (amount: number) => [{ dscadmilli: 0, iscad: euros(amount), cod_tp_pag: 'BN', cod_tp_pag_orig: 'BN' }];
  const needs = (cod_pag: string | null, amount: number | undefined, hasTerms = true) =>
    needsPlan(sale([bought(10_000)], [], { cod_pag, tot_imp: euros(10_000), righePag: amount === undefined ? null : plan(amount) }), hasTerms);
  // A plan that adds up still isn't enough without a payment code, as the fifth case shows.
  expect([needs('R3', 10_000), needs('R3', 9000), needs('R3', undefined), needs('PERS', 9000), needs(null, 10_000), needs('CONT', undefined, false)])
    .toEqual([false, true, true, true, true, false]);
});
