// Whether a customer may still buy, judged by its open payments.
import type Big from 'big.js';
import { big, rounded, type Amount } from '#base/amount.ts';
import type { ScadenzeRow } from '#database/rows.ts';

const DAY = 86_400_000;

/** An open payment. One that may be late ("N") never blocks the customer. */
export type Payment = Pick<ScadenzeRow, 'dts' | 'imr' | 'div'> & { readonly sca_bloc: 'S' | 'N' };

export interface Credit {
  /** "soon": a payment is late, and the customer will be blocked. "unknown": the payments were never downloaded, although they could block it. */
  readonly state: 'free' | 'soon' | 'blocked' | 'unknown';
  /** All open payments. */
  readonly total: Amount;
  /** Those that are late. If the customer is blocked, only those that block it. */
  readonly late: Amount;
  /** Those that will block the customer first, and the days until then: -1 if it is blocked, 0 if there is no limit. */
  readonly nearest: Amount;
  readonly days: number;
  readonly currency: string | null;
}

const none = rounded(big(0));
export const noPayments: Credit = { state: 'free', total: none, late: none, nearest: none, days: 0, currency: null };

/** "31/12/2026" as the beginning of that day. */
function dayFrom(text: string | null): number {
  const [day, month, year] = (text ?? '').split('/').map(Number) as [number, number, number];
  return new Date(year, month - 1, day).getTime();
}

/** "1.234,50" */
const amountFrom = (text: string | null): Big => big(text?.replaceAll('.', '').replace(',', '.') || null);

/**
 * Judges the open payments of a customer. It is blocked when it owes money that is late by more than some days: a credit note counts against what is late, too.
 * Without such a limit, or with one of 0 days, it never is.
 */
export function creditOf(payments: readonly Payment[], limit: number | undefined, now: number): Credit {
  const grace = (limit ?? 0) * DAY;
  const sum = (some: readonly Payment[]): Amount => rounded(some.reduce((sum, { imr }) => sum.plus(amountFrom(imr)), big(0)));
  const total = sum(payments);
  const late = payments.filter(({ dts, sca_bloc }) => sca_bloc === 'S' && dayFrom(dts) <= now);
  const dueUntil = (time: number): Payment[] => late.filter(({ dts }) => dayFrom(dts) <= time);
  const owes = (some: readonly Payment[]): boolean => Number(sum(some)) > 0;
  const blocking = dueUntil(now - grace);
  const currency = (blocking[0] ?? late[0])?.div ?? null;
  if (!limit) return { ...noPayments, total, late: sum(late), currency };
  if (owes(blocking)) return { state: 'blocked', total, late: sum(blocking), nearest: none, days: -1, currency };
  const days = late.map(({ dts }) => dayFrom(dts)).filter((day) => day + grace > now).toSorted((a, b) => a - b);
  const next = days.find((day) => owes(dueUntil(day)));
  if (next === undefined) return { ...noPayments, total, late: sum(late) };
  return { state: 'soon', total, late: sum(late), nearest: sum(dueUntil(next)), days: Math.ceil((next + grace - now) / DAY), currency };
}
