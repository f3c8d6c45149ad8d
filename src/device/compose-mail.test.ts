import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { cacheFolder, documentsFolder } from './files.ts';

const phone = vi.hoisted(() => ({ hasAccount: vi.fn<() => Promise<object>>(), open: vi.fn<(mail: object) => Promise<void>>(), share: vi.fn<(...what: unknown[]) => Promise<void>>() }));
vi.mock('capacitor-email-composer', () => ({ EmailComposer: phone }));
vi.mock('./open-file.ts', async (original) => ({ ...await original<typeof import('./open-file.ts')>(), share: phone.share }));

test.each([true, false])('a phone gets the files of a mail by their paths; whether its mail program has an account: %s', async (hasAccount) => {
  const anew: string = './compose-mail.ts?phone'; // tests before this one may have loaded it for a browser
  const { composeMail } = await import(anew) as typeof import('./compose-mail.ts');
  await cacheFolder.clear();
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  vi.spyOn(Capacitor, 'convertFileSrc').mockImplementation((path) => `https://localhost/_capacitor_file_${path}`);
  vi.spyOn(cacheFolder, 'url').mockImplementation(async (path) => `https://localhost/_capacitor_file_/cache/${encodeURI(path)}`);
  phone.hasAccount.mockResolvedValue({ hasAccount });
  for (const call of [phone.open, phone.share]) call.mockReset().mockResolvedValue();
  await documentsFolder.write('Signed/Contratto n° 1.pdf', 'signed');
  await composeMail({ subject: 'Contract', body: '', files: [{ folder: documentsFolder, path: 'Signed/Contratto n° 1.pdf' }] });
  const place = (await cacheFolder.list())[0]!.name;
  expect(await cacheFolder.readText(`${place}/Contratto n° 1.pdf`)).toBe('signed');
  expect([phone.open.mock.lastCall, phone.share.mock.lastCall]).toMatchObject(hasAccount
    ? [[{ subject: 'Contract', attachments: [{ type: 'absolute', path: `/cache/${place}/Contratto n° 1.pdf` }] }], undefined]
    : [undefined, [[`file:///cache/${place}/Contratto%20n%C2%B0%201.pdf`], 'Contract', 'Contract']]);
});
