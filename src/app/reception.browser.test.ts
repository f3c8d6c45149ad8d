import { beforeEach, expect, test, vi } from 'vitest';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { cacheFolder } from '#device/files.ts';
import { isMasked } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn } from '../../test/log-in.ts';
import './desktop/screens/desktop.ts';
import './screens/reception.ts';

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

test('without the server the desktop is shown instead', async () => {
  await logIn(db, 'missing=isOkayUte');
  void open('idWebViewPage');
  await expect.poll(() => document.querySelector('#idMain .version')).toBeTruthy();
  expect(document.getElementById('idWebViewPage')).toBeNull();
});
