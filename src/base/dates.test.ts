import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { date2Language, dateText, momentText } from './dates.ts';
import { text } from './texts.ts';

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 0, 5, 9, 7) }));
afterEach(() => void vi.useRealTimers());

test('a day and a month have two digits, an hour has as many as it needs', () => {
  expect([dateText(Date.now()), dateText(Date.now(), '-'), momentText(Date.now())]).toEqual(['05/01/2026', '05-01-2026', '05/01/2026 9:07']);
});

test.each([
  [90, 1, 'mob.G_Minuto'], [3599, 59, 'mob.G_Minuti'], [3600, 1, 'mob.G_Ora'], [7200, 2, 'mob.G_Ore'], [86_400, 1, 'mob.G_Giorno'], [200_000, 2, 'mob.G_Giorni'],
] as const)('%s seconds ago', (seconds, count, unit) => {
  expect(date2Language(Date.now() - seconds * 1000)).toBe(`${text('mob.G_TestoDataPre')} ${count} ${text(unit)} ${text('mob.G_TestoDataPost')}`);
});

test('a moment in the future or less than a minute ago is now', () => {
  expect([date2Language(Date.now() - 59_999), date2Language(Date.now() + 1e9)]).toEqual([text('mob.G_Adesso'), text('mob.G_Adesso')]);
});
