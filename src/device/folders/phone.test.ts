import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Capacitor } from '@capacitor/core';
import { Directory, type FilesystemPlugin } from '@capacitor/filesystem';
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { filesystem } from '../../../handset/files.ts';
import { Rejection, type System } from '../../../handset/plugin.ts';
import { folderBehaves } from './behaviour.ts';
import { PhoneFolder } from './phone.ts';

describe.each<System>(['android', 'ios'])('on %s', async (system) => {
  const root = await mkdtemp(join(tmpdir(), 'phone-'));
  afterAll(() => rm(root, { recursive: true }));
  beforeEach(() => { vi.spyOn(Capacitor, 'getPlatform').mockReturnValue(system); });
  const phone = await filesystem(system, root) as unknown as FilesystemPlugin;
  const folder = new PhoneFolder(Directory.Data, () => 'Download', phone);
  folderBehaves(folder);

  test('a file that is written in several pieces is read unchanged', async () => {
    const bytes = Uint8Array.from({ length: 7_000_001 }, (_, i) => i * 31 + (i >> 8));
    await folder.write('large.bin', bytes);
    expect(Buffer.compare(await folder.read('large.bin'), bytes)).toBe(0);
  });

  test('if the device is full, the user is told so, and the old file is there, and no other', async () => {
    await folder.write('kept/a.json', 'old');
    const full = new PhoneFolder(Directory.Data, () => 'Download', { ...phone, appendFile: () => Promise.reject(new Error("'appendFile' failed with: write failed: ENOSPC (No space left on device)")) });
    await expect(full.write('kept/a.json', new Uint8Array(4_000_000))).rejects.toMatchObject({ name: 'QUOTA_EXCEEDED_ERR', message: text('mob.G_DeviceFull') });
    expect([await folder.readText('kept/a.json'), (await folder.list('kept')).length]).toEqual(['old', 1]);
  });

  test('a picture that replaces another one has its own address', async () => {
    await folder.write('photo.jpg', 'blurred');
    const before = await folder.url('photo.jpg');
    await new Promise((done) => { setTimeout(done, 10); });
    expect(await folder.url('photo.jpg')).toBe(before);
    await folder.write('photo.jpg', 'sharp');
    expect(await folder.url('photo.jpg')).not.toBe(before);
  });

  test('a folder that the phone refuses to show is not taken for an empty one', async () => {
    const refused = new PhoneFolder(Directory.Data, undefined, { ...phone, stat: () => Promise.reject(new Rejection('user denied permission request', 'OS-PLUG-FILE-0007')) });
    await expect(refused.list()).rejects.toMatchObject({ name: 'SECURITY_ERR' });
  });
});
