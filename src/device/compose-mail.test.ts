import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { cacheFolder, documentsFolder } from './files.ts';

const phone = vi.hoisted(() => ({ hasAccount: vi.fn<() => Promise<object>>(), open: vi.fn<(mail: object) => Promise<void>>(), share: vi.fn<(...what: unknown[]) => Promise<void>>() }));
vi.mock('capacitor-email-composer', () => ({ EmailComposer: phone }));
vi.mock('./open-file.ts', async (original) => ({ ...await original<typeof import('./open-file.ts')>(), share: phone.share }));

test.each([
  { phone: 'with a mail program', hasAccount: true, opens: true, isShared: false },
  { phone: 'whose mail program has no account', hasAccount: false, opens: false, isShared: true },
  { phone: 'without a mail program, which Android tells only afterwards', hasAccount: true, opens: false, isShared: true },
])('a phone gets the files of a mail by their paths: one $phone', async ({ hasAccount, opens, isShared }) => {
  const anew: string = './compose-mail.ts?phone'; // tests before this one may have loaded it for a browser
  const { composeMail } = await import(anew) as typeof import('./compose-mail.ts');
  await cacheFolder.clear();
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  vi.spyOn(Capacitor, 'convertFileSrc').mockImplementation((path) => `https://localhost/_capacitor_file_${path}`);
  vi.spyOn(cacheFolder, 'url').mockImplementation(async (path) => `https://localhost/_capacitor_file_/cache/${encodeURI(path)}`);
  phone.hasAccount.mockResolvedValue({ hasAccount });
  phone.open.mockReset().mockImplementation(async () => { if (!opens) throw new Error('No Activity found'); });
  phone.share.mockReset().mockResolvedValue();
  await documentsFolder.write('Signed/Contratto n° 1.pdf', 'signed');
  await composeMail({ subject: 'Contract', body: '', files: [{ folder: documentsFolder, path: 'Signed/Contratto n° 1.pdf' }] });
  const place = (await cacheFolder.list())[0]!.name;
  expect(await cacheFolder.readText(`${place}/Contratto n° 1.pdf`)).toBe('signed');
  const [sent, file] = isShared ? [phone.share, [`file:///cache/${place}/Contratto%20n%C2%B0%201.pdf`]] : [phone.open, { attachments: [{ type: 'absolute', path: `/cache/${place}/Contratto n° 1.pdf` }] }];
  expect(sent.mock.lastCall).toMatchObject(isShared ? [file, 'Contract', ''] : [file]);
  expect(phone.share).toHaveBeenCalledTimes(isShared ? 1 : 0);
});
