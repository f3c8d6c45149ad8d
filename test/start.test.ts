import type { Page } from 'playwright';
import { expect, inject, test } from 'vitest';
import { text } from '#base/texts.ts';
import { serverAddress } from '../backoffice/switches.ts';
import { logIn, phone, start, useNewPhones } from './phone.ts';

useNewPhones();

/** Closes the synchronisation, which opens first for a new user, and returns the name of the company on the desktop. */
async function desktop(page: Page, isNew = true): Promise<string> {
  if (isNew) await page.locator('#SyncGeneralePanel ion-back-button').click();
  await page.getByRole('button', { name: text('mob.G_Companies') }).waitFor();
  return page.locator('#idTitleAziende').innerText();
}

test('a new user logs in and chooses a company, which is still chosen the next day without a network', async () => {
  const page = await start();
  await logIn(page);
  expect(await desktop(page)).toBe('Demo Srl');
  await page.getByRole('button', { name: text('mob.G_Companies') }).click();
  await page.getByRole('button', { name: 'Demo Servizi Srl' }).click();
  await page.locator('#idTitleAziende', { hasText: 'Demo Servizi Srl' }).waitFor();
  await page.close();

  await phone.route('**/server/**', (route) => route.abort());
  const later = await start();
  expect(await desktop(later, false)).toBe('Demo Servizi Srl');
});

test('a login that is refused, or that is interrupted before the companies are downloaded, can be repeated', async () => {
  const page = await start();
  await logIn(page, { password: 'wrong' });
  await page.getByText('Utente o password errati').waitFor();
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  await logIn(page, { on: ['refused=getDitteUtente'] });
  await page.getByText(text('mob.G_ImpCaricareDatiRiprovare')).waitFor();
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();

  const asked = page.waitForRequest('**/getDitteUtente?**');
  await logIn(page, { on: ['slow'] });
  await asked;
  await page.close(); // killed
  const again = await start();
  await logIn(again);
  expect(await desktop(again)).toBe('Demo Srl');
});

test('the data of a user is deleted, and after a deletion that was killed the app still starts', async () => {
  const page = await start();
  await logIn(page);
  const erase = async (page: Page): Promise<void> => {
    await page.getByRole('button', { name: text('mob.G_Sett') }).click();
    await page.getByRole('button', { name: text('mob.G_CancDatiUte') }).click();
    await page.getByRole('button', { name: text('mob.Doc_Elimina'), exact: true }).click();
  };
  await desktop(page);
  await erase(page);
  await page.close(); // at once, to interrupt the deletion
  const again = await start();
  await again.locator('#loginPanel, #idMain').waitFor();
  if (await again.locator('#idMain').isVisible()) await erase(again);
  await again.locator('#loginPanel').waitFor();
  expect(await again.getByLabel('Url').inputValue()).toBe(serverAddress([], inject('url')));
  await logIn(again);
  expect(await desktop(again)).toBe('Demo Srl');
});

test('a second window says that the app is open, and continues when the first is closed', async () => {
  const first = await start();
  await first.waitForSelector('#loginPanel');
  const second = await start();
  const notice = second.getByText(text('mob.G_OpenElsewhere'));
  await notice.waitFor();
  await first.close();
  await second.waitForSelector('#loginPanel');
  expect(await notice.isVisible()).toBe(false);
});
