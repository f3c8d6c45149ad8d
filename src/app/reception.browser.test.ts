import { Browser } from '@capacitor/browser';
import { Capacitor } from '@capacitor/core';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { cacheFolder } from '#device/files.ts';
import { isMasked } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn } from '../../test/log-in.ts';
import './desktop/screens/desktop.ts';
import './screens/reception.ts';

/** Closes the page over the app. */
const closePage = () => (Browser as unknown as { notifyListeners(event: string, data: null): void }).notifyListeners('browserFinished', null);
const frame = () => document.querySelector('iframe');
const opened = vi.fn<typeof window.open>();
const ask = (data: object, origin = location.origin) => window.dispatchEvent(new MessageEvent('message', { data, origin }));
const url = `${serverAddress()}accoglienza/notizie.html`;

beforeEach(() => {
  opened.mockClear();
  vi.stubGlobal('open', opened);
  company.value = { ...company.value, id: 2, modules: ['_ACCO'], only: true };
});

test('the page can open links and files, but only if it comes from the server', async () => {
  await logIn(db);
  void open('idWebViewPage');
  await expect.poll(frame).toBeTruthy();
  ask({ operazione: 'open', url }, 'https://elsewhere.example');
  ask({ operazione: 'close', url });
  ask({ operazione: 'open', url: url.replace('notizie.html', 'piantina.pdf') });
  await expect.poll(() => cacheFolder.list()).toMatchObject([{ name: 'Piantina della sede.pdf' }]);
  expect(opened).not.toHaveBeenCalled();
  await expect.poll(isMasked).toBe(false); // otherwise the next request would count as a second tap
  for (const windowName of ['_system', 'news']) {
    opened.mockClear();
    ask({ operazione: 'open', url, windowName });
    await expect.poll(() => opened.mock.calls).toEqual([[url, '_blank', 'noopener']]);
    await expect.poll(isMasked).toBe(false);
  }
});

test('where a frame keeps no cookies, the page opens over the app. The user comes back to the desktop, or can open it again', async () => {
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('ios');
  await Browser.removeAllListeners(); // loads the plugin: calls before that would get one each
  await logIn(db);
  for (const only of [false, true]) {
    company.value = { ...company.value, only };
    void open('idWebViewPage');
    await expect.poll(() => opened.mock.lastCall?.[0]).toMatch(/Login!appCall\.action\?extId=appAccoglienza&(?!.*fromAppSN)/);
    expect(frame()).toBeNull();
    await expect.poll(isMasked).toBe(false);
    closePage();
    await expect.poll(() => Boolean(document.getElementById('idWebViewPage'))).toBe(only);
    opened.mockClear();
  }
  await page.getByRole('button', { name: text('mob.G_Open') }).click();
  await expect.poll(() => opened.mock.calls.length).toBe(1);
});

test('without the server the desktop is shown instead', async () => {
  await logIn(db, 'missing=isOkayUte');
  void open('idWebViewPage');
  await expect.poll(() => document.querySelector('#idMain .version')).toBeTruthy();
  expect(document.getElementById('idWebViewPage')).toBeNull();
});
