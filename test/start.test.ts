import type { Page } from 'playwright';
import { expect, inject, test } from 'vitest';
import { text } from '#base/texts.ts';
import { serverAddress } from '../backoffice/switches.ts';
import { logIn, phone, start, useNewPhones } from './phone.ts';

useNewPhones();

/** Closes the synchronisation, which opens first for a new user, and returns the name of the company on the desktop. */
async function desktop(page: Page, isNew = true): Promise<string> {
  if (isNew) await page.locator('#SyncGeneralePanel .bar .btn').first().click();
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

test('a login that is refused can be repeated, and one that is interrupted before the companies are downloaded goes on at the next start', async () => {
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
  expect(await desktop(await start())).toBe('Demo Srl');
});

test('at another server the app starts anew, with its companies only', async () => {
  const page = await start();
  await logIn(page);
  await desktop(page);
  await phone.route('**/server/bare/**/getDitteUtente?*', async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, body: (await response.text()).replaceAll('Demo ', 'Other ').replaceAll('"codDittaErp":"', '"codDittaErp":"X') });
  });
  await page.getByRole('button', { name: text('mob.G_Sett') }).click();
  await page.getByLabel('url', { exact: true }).fill(serverAddress(['bare'], inject('url')));
  await page.getByLabel('pwd', { exact: true }).fill('demo');
  await page.getByRole('button', { name: text('mob.G_AggiornaCredenziali') }).click();
  await page.getByRole('button', { name: text('mob.Doc_Elimina'), exact: true }).click();
  expect(await desktop(page)).toBe('Other Srl');
  await page.getByRole('button', { name: text('mob.G_Companies') }).click();
  expect(await page.locator('ion-action-sheet button').allInnerTexts()).toEqual(['Other Srl', 'Other Servizi Srl', 'Other Vacanze Srl', text('mob.G_Annulla')]);
});

/** The content of all files that the app has written, also of those of the database. */
const written = (page: Page): Promise<Record<string, string>> => page.evaluate(async () => {
  const files: Record<string, string> = {};
  const folders = [{ folder: await navigator.storage.getDirectory(), path: '' }];
  for (const { folder, path } of folders) for await (const entry of folder.values()) {
    if (entry.kind === 'directory') folders.push({ folder: entry, path: `${path}${entry.name}/` });
    else files[path + entry.name] = await (await entry.getFile()).text();
  }
  return files;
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
  const hasToken = async (page: Page) => Object.values(await written(page)).some((text) => text.includes('refresh+'));
  expect(await hasToken(page)).toBe(true);
  await erase(page);
  await page.close(); // at once, to interrupt the deletion
  const again = await start();
  await again.locator('#loginPanel, #idMain').waitFor();
  if (await again.locator('#idMain').isVisible()) await erase(again);
  await again.locator('#loginPanel').waitFor();
  expect(await hasToken(again)).toBe(false);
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
