import { Capacitor } from '@capacitor/core';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { all_caricaMimeType } from './file-types.ts';

const phone = vi.hoisted(() => ({ open: vi.fn<(what: object) => Promise<void>>(), share: vi.fn<(what: object) => Promise<void>>(), browse: vi.fn<(url: string) => Promise<void>>() }));
vi.mock('@capacitor-community/file-opener', () => ({ FileOpener: phone }));
vi.mock('@capacitor/share', () => ({ Share: phone }));
vi.mock('./browser.ts', async (original) => ({ ...await original<typeof import('./browser.ts')>(), openInApp: phone.browse }));

const root = 'https://localhost/_capacitor_file_';
const [path, title] = ['/data/Perch%C3%A9%20100%25%20%231.pdf', 'Perché 100% #1.pdf'];

async function openOn(platform: string, address = `${root}${path}?1`): Promise<void> {
  const anew: string = './open-file.ts?phone'; // tests before this one may have loaded it for a browser
  const { all_apriFile } = await import(anew) as typeof import('./open-file.ts');
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue(platform);
  vi.spyOn(Capacitor, 'convertFileSrc').mockImplementation((of) => `${root}${of}`);
  await all_apriFile(address, '', title);
}

beforeAll(all_caricaMimeType);
beforeEach(() => { for (const call of Object.values(phone)) call.mockReset().mockResolvedValue(); });

test('Android opens a file with its type. An iPhone shares it without a text, and shows a file of the server', async () => {
  await openOn('android');
  expect(phone.open.mock.calls).toEqual([[{ filePath: `file://${path}`, contentType: 'application/pdf' }]]);
  await openOn('ios');
  expect(phone.share.mock.calls).toEqual([[{ files: [`file://${path}`], title, dialogTitle: title }]]);
  await openOn('ios', 'http://company.example/a.pdf');
  expect(phone.browse.mock.calls).toEqual([['http://company.example/a.pdf']]);
});

test('the user reads for which file there is no app, and nothing if he has closed the panel or tapped twice', async () => {
  phone.open.mockRejectedValue(Object.assign(new Error('Activity not found'), { code: '8' }));
  await expect(openOn('android')).rejects.toThrow(`${text('mob.G_NoAppForFile')}\n${title}`);
  for (const reason of ['Share canceled', "Can't share while sharing is in progress"]) {
    phone.share.mockRejectedValueOnce(new Error(reason));
    await openOn('ios');
  }
  phone.share.mockRejectedValue(new Error('The file is missing'));
  await expect(openOn('ios')).rejects.toThrow('The file is missing');
});
