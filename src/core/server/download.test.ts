import { Capacitor } from '@capacitor/core';
import { beforeEach, expect, test, vi } from 'vitest';
import { dataFolder } from '#device/files.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { all_downloadFile, fileAt, idCat_download, pageAt } from './download.ts';

beforeEach(() => dataFolder.write('Cataloghi/7/a.png', 'old'));

test('a downloaded file replaces the old one; its address is encoded, because older iPhones know no accents there', async () => {
  vi.stubGlobal('fetch', vi.fn(fetch));
  await idCat_download(`${serverAddress()}img/città 1.png`, 'Cataloghi/7/a.png');
  expect(fetch).toHaveBeenCalledWith(`${serverAddress()}img/citt%C3%A0%201.png`, expect.anything());
  expect((await dataFolder.read('Cataloghi/7/a.png')).slice(1, 4)).toEqual(new TextEncoder().encode('PNG'));
});

test.each([
  ['is not there', () => `${serverAddress()}nowhere.png`, '3 - 404 - 404'],
  ['does not arrive', () => `${serverAddress(['lost'])}img/a.png`, '3 - 0 - The answer to img/a.png is lost'],
])('a file that %s does not replace the old one', async (_, url, message) => {
  await expect(idCat_download(url(), 'Cataloghi/7/a.png')).rejects.toThrow(message);
  expect(await dataFolder.readText('Cataloghi/7/a.png')).toBe('old');
});

test('a file of which an iPhone has got only a part does not replace the old one', async () => {
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('ios');
  vi.stubGlobal('fetch', async () => new Response('half', { headers: { 'content-length': '8' } }));
  await expect(idCat_download('http://localhost/a.png', 'Cataloghi/7/a.png')).rejects.toThrow('3 - 0 - ');
  expect(await dataFolder.readText('Cataloghi/7/a.png')).toBe('old');
});

test("a file that can't be written fails with an error code", async () => {
  await expect(all_downloadFile(dataFolder, '../a.png', `${serverAddress()}img/a.png`)).rejects.toThrow('0  - 2');
});

test('the type, name and text of a web page can be read', async () => {
  expect(await fileAt(`${serverAddress()}accoglienza/piantina.pdf`)).toEqual({ type: 'application/pdf', name: 'Piantina della sede.pdf' });
  expect(await fileAt(`${serverAddress()}novita.html`)).toEqual({ type: 'text/html', name: 'tmpfile' });
  expect(await pageAt(`${serverAddress()}novita.html`)).toContain('Versione 260');
});

test("a file name from the server can't lead to another folder", async () => {
  vi.stubGlobal('fetch', async () => new Response(null, { headers: { 'content-disposition': 'attachment; size=5; FileName = "../../però/a.pdf"; filename="b.pdf"' } }));
  expect(await fileAt('http://localhost/x')).toEqual({ type: '', name: '.._.._però_a.pdf' });
});
