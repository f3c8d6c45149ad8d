import { html } from 'lit';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { logIn } from '../../../test/log-in.ts';
import { show } from '../../../test/page.ts';
import type { PricedArticle } from '../priced-article.ts';
import { idSMaga_getDispOnline, withNewestStock } from './online.ts';
import './parts/online-stock.ts';
import { idSMaga_checkIfDispOnline } from './pause.ts';

beforeEach(async () => {
  company.value = { ...company.value, id: 1, settings: { ESIST: 'ESI', CCONL: 'S' } };
  await logIn(db, 'cut-off=getMagDisp');
  show(() => html`<online-stock></online-stock>`);
});

const toggle = page.getByRole('switch', { name: text('mob.Doc_RecDispOnline') });
const countdown = page.getByText(/\d\d:\d\d/);

test('when the server cannot be reached, the user is asked once whether to pause; the filter counts down and can end the pause', async () => {
  await expect.element(toggle).toBeChecked();
  const requests = Promise.all([idSMaga_getDispOnline(db, ['1001']), idSMaga_getDispOnline(db, ['1002'])]);
  await page.getByRole('button', { name: text('mob.Doc_per15minuti') }).click();
  expect(await requests).toEqual([false, false]);
  await expect.element(countdown).toHaveTextContent(/1[45]:\d\d/);
  await expect.element(toggle).not.toBeChecked();
  expect([idSMaga_checkIfDispOnline(), await idSMaga_getDispOnline(db, ['1001'])]).toEqual([false, false]);

  await toggle.click();
  await expect.element(countdown).not.toBeVisible();
  expect(idSMaga_checkIfDispOnline()).toBe(true);
  await toggle.click();
  await page.getByRole('button', { name: text('mob.Doc_NonDisattivare') }).click();
  await expect.element(toggle).toBeChecked();
});

test('who does not want to pause is asked again neither by what was under way nor by the rest of a page', async () => {
  const fail: (() => void)[] = [];
  vi.stubGlobal('fetch', () => new Promise((_, reject) => { fail.push(() => reject(new TypeError('Failed to fetch'))); }));
  const refuse = async (): Promise<void> => {
    await page.getByRole('button', { name: text('mob.Doc_NonDisattivare') }).click();
    await expect.poll(() => document.querySelector('ion-alert')).toBeNull();
  };
  const requests = Promise.all([idSMaga_getDispOnline(db, ['1001']), idSMaga_getDispOnline(db, ['1002'])]);
  await expect.poll(() => fail).toHaveLength(2);
  fail.shift()!();
  await refuse();
  fail.shift()!();
  expect(await requests).toEqual([false, false]);

  const articles = Array.from({ length: 900 }, (_, i) => ({ id_articolo: `X${i}`, disp: 0 }) as unknown as PricedArticle);
  const list = withNewestStock(db, { tables: [], page: async (offset, limit) => articles.slice(offset, offset + limit) }, null, true).page(0, 60);
  await expect.poll(() => fail).toHaveLength(1);
  fail.shift()!();
  await refuse();
  expect([await list, fail]).toEqual([{ records: [], last: true }, []]);
});
