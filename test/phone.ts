// The released app, on a new phone for each test.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type BrowserContext, type Page } from 'playwright';
import { beforeEach, inject } from 'vitest';
import { serverAddress, type Switch } from '../backoffice/switches.ts';
import { chromiumPath } from './chromium.ts';

export let phone: BrowserContext;

/** Must be called at the top of a test file. */
export function useNewPhones(): void {
  beforeEach(async () => {
    const folder = await mkdtemp(join(tmpdir(), 'phone-'));
    phone = await chromium.launchPersistentContext(folder, { executablePath: chromiumPath(), viewport: { width: 390, height: 844 }, reducedMotion: 'reduce' }); // an ordinary one stores slowly
    phone.setDefaultTimeout(60_000);
    return async () => {
      await phone.close();
      await rm(folder, { recursive: true });
    };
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
