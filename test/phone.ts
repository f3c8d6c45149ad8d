// The app as it ships, on a new phone for each test.
import { chromium, type Browser, type BrowserContext, type Page } from 'playwright';
import { afterAll, beforeAll, beforeEach, inject } from 'vitest';
import { serverAddress, type Switch } from '../backoffice/switches.ts';
import { chromium as path } from './chromium.ts';

let browser: Browser;
export let phone: BrowserContext;

/** Called at the top of a file of tests. */
export function useNewPhones(): void {
  beforeAll(async () => { browser = await chromium.launch({ executablePath: path() }); });
  afterAll(() => browser.close());
  beforeEach(async () => {
    phone = await browser.newContext({ viewport: { width: 390, height: 844 } });
    phone.setDefaultTimeout(10_000);
    return () => phone.close();
  });
}

export async function start(): Promise<Page> {
  const page = await phone.newPage();
  await page.goto(inject('url'));
  return page;
}

export async function logIn(page: Page, { password = 'demo', on = [] as Switch[] } = {}): Promise<void> {
  await page.getByLabel('Url').fill(serverAddress(on, inject('url')));
  await page.getByLabel('User').fill('demo');
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Login' }).click();
}
