import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { date2Language, dateText, dayFromServer, dayOf, momentText, noonOf } from './dates.ts';
import { text } from './texts.ts';

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 0, 5, 9, 7) }));
afterEach(() => void vi.useRealTimers());

test('a day and a month have two digits, an hour has as many as it needs', () => {
  expect([dateText(Date.now()), dateText(Date.now(), '-'), momentText(Date.now())]).toEqual(['05/01/2026', '05-01-2026', '05/01/2026 9:07']);
});

test.each([
  'America/Anchorage', 'America/New_York', 'America/St_Johns', 'Europe/London', 'Europe/Rome', 'Europe/Athens', 'Asia/Kolkata', 'Asia/Kathmandu', 'Australia/Sydney', 'Pacific/Auckland',
])('in %s a day of a server in Italy is the same day, and one that was sent from there is the same day in Italy', (zone) => {
  onTestFinished(() => { vi.unstubAllEnvs(); });
  const midnights = { // in Italy, also of the days with 23 and 25 hours there and in America
    '01/01/2027': '2026-12-31T23:00Z', '14/03/2027': '2027-03-13T23:00Z', '28/03/2027': '2027-03-27T23:00Z', '29/03/2027': '2027-03-28T22:00Z',
    '31/10/2027': '2027-10-30T22:00Z', '01/11/2027': '2027-10-31T23:00Z', '07/11/2027': '2027-11-06T23:00Z',
  };
  for (const [day, midnight] of Object.entries(midnights)) {
    vi.stubEnv('TZ', zone);
    const here = dayFromServer(Date.parse(midnight));
    const sent = noonOf(here);
    expect([dateText(here), dayOf(here), dayFromServer(sent)]).toEqual([day, here, here]);
    vi.stubEnv('TZ', 'Europe/Rome');
    expect([dateText(sent), dateText(dayFromServer(sent))]).toEqual([day, day]);
  }
});

test.each([
  [90, 1, 'mob.G_Minuto'], [3599, 59, 'mob.G_Minuti'], [3600, 1, 'mob.G_Ora'], [7200, 2, 'mob.G_Ore'], [86_400, 1, 'mob.G_Giorno'], [200_000, 2, 'mob.G_Giorni'],
] as const)('%s seconds ago', (seconds, count, unit) => {
  expect(date2Language(Date.now() - seconds * 1000)).toBe(`${text('mob.G_TestoDataPre')} ${count} ${text(unit)} ${text('mob.G_TestoDataPost')}`);
});

test('a moment in the future or less than a minute ago is now', () => {
  expect([date2Language(Date.now() - 59_999), date2Language(Date.now() + 1e9)]).toEqual([text('mob.G_Adesso'), text('mob.G_Adesso')]);
});
