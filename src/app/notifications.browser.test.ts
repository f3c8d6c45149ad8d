import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { db } from '#database/db.ts';
import { masked } from '#ui/mask.ts';
import { logIn } from '../../test/log-in.ts';
import './app.css';
import { banner, openNotified } from './notifications.ts';
import './notification-banner.ts';

const opened = vi.fn<typeof open>();
beforeEach(() => {
  opened.mockClear();
  vi.stubGlobal('open', opened);
  return logIn(db);
});

test('a tap on a notification opens what it is about and closes it', async () => {
  const host = document.body.appendChild(document.createElement('notification-banner'));
  const show = (area: string, more = {}): void => {
    banner.value = { title: area, message: 'News', additionalData: { foreground: true, area, ...more } };
  };

  show('ALL');
  await page.getByRole('button', { name: 'ALL' }).click();
  show('DOCZ', { link: ' price list & more ' });
  await page.getByRole('button', { name: 'DOCZ' }).click();
  await expect.poll(() => opened.mock.calls.length).toBe(1);
  const { searchParams } = new URL(String(opened.mock.calls[0]![0]));
  expect(searchParams.get('link')).toBe('price list & more');
  expect(host.querySelector('button')).toBeNull();
});

test('a notification can be tapped while the app is busy', async () => {
  await masked('Working', async () => {
    openNotified({ title: '', message: '', additionalData: { foreground: false, area: 'DOCZ', link: 'news' } });
    await expect.poll(() => opened.mock.calls.length).toBe(1);
  });
});
