import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { companiesOnServer } from '#core/configuration/download.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { awaited } from '#ui/mask.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn } from '../../test/log-in.ts';
import './app.css';
import { offerLogin } from './login.ts';
import './screens/password.ts';

test.each([
  ['under the mask', act],
  ['for a part of a page', (work: () => Promise<void>) => awaited(work())],
])('a user who waits %s and is logged out by the server enters the password, and the work goes on', async (_, wait) => {
  await logIn(db, 'expired', 'refused=getNewAccessAndRefreshToken');
  offerLogin();
  await expect(companiesOnServer(db)).rejects.toThrow(text('mob.G_PasswordAgain')); // no user is waiting for this call, so it fails
  let companies = 0;
  void wait(async () => { companies = (await companiesOnServer(db)).records.length; });
  await expect.element(page.getByText(text('mob.G_PasswordAgain'))).toBeVisible();
  address.value = serverAddress();
  const [password, login] = [page.getByLabelText('Password', { exact: true }), page.getByRole('button', { name: 'Login' })];
  await password.fill('wrong');
  await login.click();
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  await password.fill('demo');
  await login.click();
  await expect.poll(() => companies).toBeGreaterThan(0);
  expect(document.getElementById('passwordAgain')).toBeNull();
});
