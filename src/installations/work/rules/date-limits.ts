import { dayOf } from '#base/dates.ts';
import type { Settings } from '#core/setting-codes.ts';

interface DateLimits { readonly fixed: boolean; readonly min?: number; readonly max?: number }

/** Which days can be chosen for work on a case that was opened at a time. Some companies don't want work that is reported in advance, or only that of today. */
export function dateLimits({ DTRIC, '-AMRAP': mayExceed }: Settings, opened: number, now: number): DateLimits {
  if (DTRIC === 'L') return { fixed: false };
  const min = dayOf(opened);
  return mayExceed === 'S' ? { fixed: false, min } : { fixed: DTRIC === 'O', min, max: dayOf(now) };
}
