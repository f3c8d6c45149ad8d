import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { find, open } from '#ui/stack.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import '../settings/screens/main-settings.ts';
import { followDays, settleBeforeWork } from './before-work.ts';

afterEach(() => vi.useRealTimers());

test('if the company wants it, everything is synchronised once a day, and the user tries again until it succeeds, perhaps with other settings', async () => {
  await logIn(db);
  await idS_getDitteUtente(db);
  await replaceSettings(db, { FOSYN: 'S' });
  const last = stored('last_sync_tot', 0);
  last.value = new Date().setHours(0, 0, 0, -1); // yesterday, just before midnight
  address.value = serverAddress(['refused']);

  const settled = settleBeforeWork(db);
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  await page.getByRole('button', { name: text('mob.G_Riprova') }).click();
  await expect.element(page.getByText('FSY 1')).toBeVisible();
  await page.getByRole('button', { name: text('mob.G_Sett') }).click();
  await expect.element(page.getByLabelText('url', { exact: true })).toHaveValue(address.value);
  address.value = serverAddress(); // the server has moved
  await db.run(sql`UPDATE aziende SET syncro = 'N'`); // without companies the synchronisation is quick; it has tests of its own
  find('mainSettings')!.close();
  await settled;
  expect(last.value).toBeGreaterThan(new Date().setHours(0, 0, 0, 0));
  await replaceSettings(db, { FOSYN: 'S' });
  await settleBeforeWork(db); // does not ask again

  followDays(db);
  void open('mainSettings');
  const morning = new Date(Date.now() + 86_400_000);
  vi.useFakeTimers({ toFake: ['Date'], now: morning });
  document.dispatchEvent(new Event('visibilitychange'));
  await page.getByRole('button', { name: text('mob.G_Ok') }).click(); // the app was left open overnight
  await expect.poll(() => last.value).toBeGreaterThanOrEqual(morning.getTime());
});
