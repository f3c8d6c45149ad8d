import { expect, test, vi } from 'vitest';
import { offerFiles } from '../../test/offer-files.ts';
import { exitApp, hideSplash, openAppSettings, resumed, vibrate } from './app.ts';
import { openCamera } from './camera.ts';
import { all_caricaMimeType, mime_type_json } from './file-types.ts';
import { all_svuotaCache, cacheFolder, downloadFolder } from './files.ts';
import { deviceInfo, getDeviceTypeAndOs, getDeviceUUID, identify } from './identity.ts';
import { idDev_checkNetwork } from './network.ts';
import { hasNfc, readTags } from './nfc.ts';
import { all_apriFile } from './open-file.ts';
import { askForPush, isPushGranted, registerPush, setBadge, unregisterPush } from './push.ts';
import { awake, getDisplayHeight, getDisplayWidth, idDev_getOrient } from './screen.ts';

test('every service of the device can be called in a desktop browser', async () => {
  const never = vi.fn<() => void>();
  hideSplash();
  expect(await awake(async () => 'sent')).toBe('sent');
  vibrate(10);
  await Promise.all([exitApp(), openAppSettings(), setBadge(3), setBadge(0), registerPush(never, never), unregisterPush()]);
  await (await readTags(never))();
  expect([await hasNfc(), await isPushGranted(), await askForPush()]).toEqual([false, false, false]);
  expect([getDisplayWidth(), getDisplayHeight(), idDev_getOrient()]).toEqual([innerWidth, innerHeight, 'portrait']);
});

test('the device keeps its id', async () => {
  const before = getDeviceUUID();
  await identify();
  expect(deviceInfo()).toMatchObject({ uuid: before, tipodis: 'Desktop', osy: '', appco: 'ORTIV' });
  expect(getDeviceTypeAndOs()).toBe('Mobile');
});

test('the app notices when the network is lost and when it is back', () => {
  dispatchEvent(new Event('offline'));
  expect(idDev_checkNetwork()).toBe(false);
  dispatchEvent(new Event('online'));
  expect(idDev_checkNetwork()).toBeTruthy();
});

test('the app is told when the user comes back', async () => {
  let isBack = false;
  void resumed().then(() => { isBack = true; });
  expect(isBack).toBe(false);
  await vi.waitUntil(() => document.dispatchEvent(new Event('visibilitychange')) && isBack, 10_000);
});

test('without a camera the user chooses a picture', async () => {
  const picture = new File(['picture'], 'IMG 1.PNG');
  offerFiles(picture);
  expect(await openCamera()).toBe(picture);
  offerFiles();
  expect(await openCamera()).toBeUndefined();
});

test('the cache folder can be emptied', async () => {
  const killed = 'a.txt.0.unfinished';
  await Promise.all(['deep/down/a.txt', killed].map((name) => cacheFolder.write(name, '')));
  await all_svuotaCache();
  expect(await cacheFolder.list()).toEqual([]);
  await expect(cacheFolder.read(killed)).rejects.toMatchObject({ code: 1 });
});

test('a file for the user is downloaded by the browser', async () => {
  const names: string[] = [];
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) { names.push(this.download); });
  await downloadFolder.write('Società/report.zip', 'zip');
  await all_apriFile(await downloadFolder.url('Società/report.zip'), 'application/zip', 'Rapporto.zip');
  expect(names).toEqual(['report.zip', 'Rapporto.zip']);
  await downloadFolder.remove('Società');
});

test('the extension of a file gives its type', async () => {
  await all_caricaMimeType();
  expect(['pdf', 'jpg', 'jpeg', 'docx', 'xlsx', 'p7m', 'atom+xml'].filter((name) => !mime_type_json[name])).toEqual([]);
  expect(mime_type_json.jpg).toBe('image/jpg');
});
