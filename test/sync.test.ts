import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { text, type TextKey } from '#base/texts.ts';
import { logIn, phone, start, useNewPhones } from './phone.ts';

useNewPhones();

const tap = (page: Page, name: TextKey): Promise<void> => page.getByRole('button', { name: text(name), exact: true }).click();

async function synchronise(page: Page): Promise<void> {
  await tap(page, 'mob.G_SyncAll');
  await page.getByText(text('mob.G_SyncTerminata')).waitFor();
}

/** The time when the address book of the small company was last synchronised. */
async function lastTime(page: Page): Promise<string> {
  await page.getByRole('button', { name: `${text('mob.G_UltimaSync')}: Demo Servizi Srl` }).click();
  const time = await page.locator('#idSyncDetCont .row-line').first().innerText();
  await page.locator('.frame').click({ position: { x: 5, y: 5 } });
  await page.locator('#idSyncDetCont').waitFor({ state: 'detached' });
  return time.replace(/ \(.*/, '');
}

test('a new user synchronises, and then has the customers without a network', async () => {
  const page = await start();
  await logIn(page);
  await synchronise(page);
  await phone.route('**/server/**', (route) => route.abort());
  await page.locator('#SyncGeneralePanel .bar .btn').first().click();
  await tap(page, 'mob.G_Rubrica');
  await page.locator('#contact_search_co').fill('000104');
  await expect.poll(() => page.locator('#contactlist .row').count()).toBe(1);
});

test('a synchronisation that was killed or lost its connection is completed by the next one', async () => {
  const page = await start();
  await logIn(page);
  await page.getByRole('switch', { name: 'Demo Srl' }).click();
  const contactPersons = new Promise<void>((asked) => {
    void page.route('**/syncRubrica', (route) => (route.request().postData()?.includes('"tipo":"C"') ? asked() : route.continue()));
  });
  await tap(page, 'mob.G_SyncAll');
  await contactPersons; // nobody answers this request
  await page.close(); // killed

  const again = await start();
  await tap(again, 'mob.G_Syncro');
  await again.getByRole('switch', { name: 'Demo Srl' }).click();
  expect(await lastTime(again)).toBe(text('mob.G_Mai'));
  await phone.route('**/getAddInfo*', (route) => route.abort());
  await tap(again, 'mob.G_SyncAll');
  await again.getByText('RUBR 9').waitFor();
  await tap(again, 'mob.G_Ok');
  expect(await lastTime(again)).toBe(text('mob.G_Mai'));
  await phone.unroute('**/getAddInfo*');
  await synchronise(again);
  expect(await lastTime(again)).toBe(text('mob.G_Adesso'));
});
