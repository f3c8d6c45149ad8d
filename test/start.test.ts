import { chromium, type BrowserContext } from 'playwright';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import { text } from '#base/texts.ts';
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
  await first.waitForSelector('#loginPanel');
  await second.goto(inject('url'));
  const notice = second.getByText(text('mob.G_OpenElsewhere'));
  await notice.waitFor();
  await first.close();
  await second.waitForSelector('#loginPanel');
  expect(await notice.isVisible()).toBe(false);
});
