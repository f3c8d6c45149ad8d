import { chromium, type BrowserContext } from 'playwright';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import { chromium as path } from './chromium.ts';

let context: BrowserContext;
beforeAll(async () => {
  const browser = await chromium.launch({ executablePath: path() });
  context = await browser.newContext({ viewport: { width: 390, height: 844 } });
  context.setDefaultTimeout(10_000);
});
afterAll(() => context.browser()!.close());

test('a second window says that the app is open and goes on when the first closes', async () => {
  const [first, second] = [await context.newPage(), await context.newPage()];
  await first.goto(inject('url'));
  await first.waitForSelector('#idMain');
  await second.goto(inject('url'));
  await second.waitForSelector('text=open in another window');
  await first.close();
  await second.waitForSelector('#idMain');
  expect(await second.locator('text=open in another window').isVisible()).toBe(false);
});
