import { Capacitor } from '@capacitor/core';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { openInBrowser } from './browser.ts';
import { callNumber, idExt_localizza, textNumber, writeMail } from './links.ts';
import { idExt_annullaWebviewFileSrc } from './open-file.ts';

const opened = vi.fn<(uri: string) => void>();
beforeAll(() => { vi.stubGlobal('location', { assign: opened, origin: 'https://localhost' }).stubGlobal('open', opened); });
afterAll(() => { vi.unstubAllGlobals(); });
const on = (platform: string) => {
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue(platform);
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(platform !== 'web');
};
afterEach(() => { opened.mockClear(); });

test.each([
  [() => callNumber('+39 (02) 12-34,5'), 'tel:+390212345'],
  [() => callNumber('*21#;phone-context=evil'), 'tel:*21%23'],
  [() => textNumber('333 1234567?body=x'), 'sms:3331234567'],
  [() => writeMail('a&b@c.it?bcc=x@y.it'), 'mailto:a%26b@c.it%3Fbcc%3Dx@y.it'],
])('%s opens %s', (run, uri) => {
  run();
  expect(opened).toHaveBeenCalledWith(uri);
});

test.each([
  ['android', 'geo:0,0?q=Via+Forl%C3%AC+3%26q%3Dx'],
  ['ios', 'maps:q=Via+Forl%C3%AC+3%26q%3Dx'],
  ['web', 'https://www.openstreetmap.org/search?query=Via+Forl%C3%AC+3%26q%3Dx'],
])('an address is shown on the map of %s', async (platform, uri) => {
  on(platform);
  await idExt_localizza('Via Forlì 3&q=x');
  expect(opened.mock.calls[0]![0]).toBe(uri);
});

test('only web pages are opened, and none that would replace the app', async () => {
  on('android');
  for (const address of ['javascript:alert(1)', ' file:///etc/passwd', 'www.company.example', 'https://localhost/www.company.example']) {
    await expect(openInBrowser(address)).rejects.toThrow(text('mob.G_AddressRefused'));
  }
  expect(opened).not.toHaveBeenCalled();
});

test("the address of a file in the app's own pages is turned back into the path of the file", () => {
  const page = 'https://localhost/_capacitor_file_/data/user/0/a%20b.pdf';
  expect(idExt_annullaWebviewFileSrc('/x/a.pdf')).toBe('/x/a.pdf');
  vi.spyOn(Capacitor, 'convertFileSrc').mockImplementation((path) => `https://localhost/_capacitor_file_${path}`);
  expect([page, '', 'https://company.example/a.pdf'].map(idExt_annullaWebviewFileSrc))
    .toEqual(['file:///data/user/0/a%20b.pdf', '', 'https://company.example/a.pdf']);
});
