import { afterEach, expect, test, vi } from 'vitest';
import { daysAfter } from './dates.ts';
import { ShownDay, today } from './today.ts';

afterEach(() => vi.useRealTimers());

test('a page that is left open overnight goes on with the new day, unless it shows another one', () => {
  const [now, tomorrow, later] = [0, 1, 5].map((days) => daysAfter(today.value, days)) as [number, number, number];
  const [present, leafed, back] = Array.from({ length: 3 }, () => new ShownDay()) as [ShownDay, ShownDay, ShownDay];
  leafed.value = later;
  back.value = later;
  back.value = now;
  vi.useFakeTimers({ toFake: ['Date'], now: tomorrow });
  document.dispatchEvent(new Event('visibilitychange')); // the phone is taken out of the pocket
  expect([today.value, present.value, leafed.value, back.value]).toEqual([tomorrow, tomorrow, later, tomorrow]);
});
