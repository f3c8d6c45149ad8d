import { expect, test } from 'vitest';
import { creditOf, type Payment } from './credit.ts';

const now = new Date(2026, 5, 15, 12).getTime();
const due = (days: number, imr: string, sca_bloc: 'S' | 'N' = 'S'): Payment =>
  ({ dts: new Date(2026, 5, 15 + days).toLocaleDateString('en-GB'), imr, div: days < -100 ? 'USD' : '', sca_bloc });

test.each<[string, number | undefined, Payment[], object]>([
  ['nothing is due yet', 30, [due(1, '1.234.567,80'), due(90, '0,20')], { state: 'free', total: 1234568, late: 0, days: 0 }],
  ['late by more than the limit', 30, [due(-40, '120,00'), due(-5, '30,00')], { state: 'blocked', total: 150, late: 120, days: -1 }],
  ['late, but within the limit', 30, [due(-10, '100,00'), due(-10, '20,50'), due(-3, '7,00')], { state: 'soon', late: 127.5, nearest: 120.5, days: 20 }],
  ['due today, with a day left', 1, [due(0, '10,00')], { state: 'soon', days: 1, nearest: 10 }],
  ['a payment that may be late counts only in the total', 30, [due(-200, '50,00', 'N')], { state: 'free', total: 50, late: 0 }],
  ['without a limit nobody is blocked', undefined, [due(-200, '50,00')], { state: 'free', total: 50, late: 50, days: 0, currency: 'USD' }],
  ['what is late is paid', 30, [due(-40, '0,00'), due(-5, '0,00')], { state: 'free', total: 0, late: 0, days: 0 }],
  ['a credit note is as old as what it makes up for', 30, [due(-40, '120,00'), due(-35, '-120,00')], { state: 'free', total: 0, late: 0, days: 0 }],
  ['a credit note makes up for a part of what is late', 30, [due(-10, '100,00'), due(-35, '-30,00')], { state: 'soon', total: 70, late: 70, nearest: 70, days: 20 }],
  ['a credit note makes up for what would block the customer first', 30, [due(-10, '100,00'), due(-10, '-100,00'), due(-3, '7,00')], { state: 'soon', nearest: 7, days: 27 }],
  ['a credit note lowers the total', 0, [due(1, '-20,00'), due(1, '50,00')], { total: 30 }],
  ['a payment without a day counts only in the total', 30, [{ ...due(0, '5,00'), dts: null }], { state: 'free', total: 5, late: 0 }],
])('%s', (_, limit, payments, expected) => expect(creditOf(payments, limit, now)).toMatchObject(expected));
