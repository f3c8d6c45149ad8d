import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';

const phone = vi.hoisted(() => ({ hasAccount: vi.fn<() => Promise<object>>(), open: vi.fn<(mail: object) => Promise<void>>(), share: vi.fn<(what: object) => Promise<void>>() }));
vi.mock('capacitor-email-composer', () => ({ EmailComposer: phone }));
vi.mock('@capacitor/share', () => ({ Share: phone }));

test.each([true, false])('a phone gets the files of a mail by their paths; whether its mail program has an account: %s', async (hasAccount) => {
  vi.resetModules(); // tests before this one may have loaded them for a browser
  const [{ composeMail }, { cacheFolder, documentsFolder }] = await Promise.all([import('./compose-mail.ts'), import('./files.ts')]);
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
    : [undefined, [{ title: 'Contract', files: [`file:///cache/${place}/Contratto%20n%C2%B0%201.pdf`] }]]);
});
