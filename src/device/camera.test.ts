import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { MemoryFolder } from './folders/memory.ts';

const phone = vi.hoisted(() => ({ takePhoto: vi.fn<() => Promise<object>>(), folders: new Map<string, unknown>() }));
vi.mock('@capacitor/camera', () => ({ Camera: phone }));
vi.mock('./folders/phone.ts', () => ({ PhoneFolder: function PhoneFolder(_: undefined, below: () => string) { return phone.folders.get(below()); } }));

async function photograph(): Promise<File | undefined> {
  const anew: string = './camera.ts?phone'; // tests before this one may have loaded it for a browser
  const { openCamera } = await import(anew) as typeof import('./camera.ts');
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  return openCamera();
}

test.each([
  ['Android', '/data/user/0/app/cache', 'PIC_20260101_080500.jpg'],
  ['iOS', 'file:///private/var/mobile/tmp', 'photo_1767250800.jpeg'],
])('%s hands over a photo, of which nothing is left behind', async (_, place, name) => {
  const folder = new MemoryFolder();
  phone.folders.set(place, folder);
  await folder.write(name, 'photo');
  phone.takePhoto.mockResolvedValue({ uri: `${place}/${name}` });
  const photo = await photograph();
  expect([photo?.name, await photo?.text(), await folder.list()]).toEqual([name, 'photo', []]);
});

test('whoever takes no photo has none; whoever may take none is told why', async () => {
  phone.takePhoto.mockRejectedValue(Object.assign(new Error("Couldn't take photo because the process was canceled."), { code: 'OS-PLUG-CAMR-0006' }));
  expect(await photograph()).toBeUndefined();
  phone.takePhoto.mockRejectedValue(Object.assign(new Error("Couldn't access camera."), { code: 'OS-PLUG-CAMR-0003' }));
  await expect(photograph()).rejects.toThrow(text('mob.G_CameraRefused'));
});
