// Plugins for the services of the phone itself.
import { mkdir, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { PluginProcess } from '../test/database/plugin.ts';
import { uriOf } from './files.ts';
import { Rejection, unimplemented, type Handset, type Plugin } from './plugin.ts';

const nothing = (): void => {};

export function services(phone: Handset, process: PluginProcess): Readonly<Record<string, Plugin>> {
  const { system, folder } = phone;
  const isAndroid = system === 'android';

  /** Stores a picture where the camera's plugin does, and describes it. If the user cancels, the plugin reports the error with this number. */
  async function picture(errorNumber: number): Promise<object> {
    if (phone.cancels) throw new Rejection('Couldn’t take photo because the process was canceled.', `OS-PLUG-CAMR-${String(errorNumber).padStart(4, '0')}`);
    const [place, name, format] = isAndroid ? ['cache', 'PIC', 'jpg'] : ['tmp', 'photo', 'jpeg'];
    const path = join(folder, place, `${name}_${Date.now()}.${format}`);
    const content = await phone.picture();
    await mkdir(join(folder, place), { recursive: true });
    await writeFile(path, content);
    return { type: 0, uri: isAndroid ? path : uriOf(path), thumbnail: '', saved: false, metadata: { size: content.length, format, creationDate: new Date() } };
  }
  return {
    App: {
      getInfo: () => ({ name: 'Tolvaro', id: 'app.tolvaro', build: '260', version: '2.6.0' }),
      exitApp: isAndroid ? () => phone.hand({ by: 'App.exitApp' }) : unimplemented,
    },
    Badge: { isSupported: () => ({ isSupported: true }), checkPermissions: () => ({ display: 'granted' }), set: nothing },
    Camera: { takePhoto: () => picture(6), chooseFromGallery: async () => ({ results: [await picture(20)] }) },
    CapacitorNfc: {
      getStatus: () => ({ status: 'NFC_OK' }),
      startScanning() { phone.readsTags = true; },
      stopScanning() { phone.readsTags = false; },
    },
    Console: { log: nothing },
    Database: process.on(join(folder, isAndroid ? 'databases' : 'Library/LocalDatabase'), join(folder, isAndroid ? 'cache' : 'Library/Caches')) as unknown as Plugin,
    Device: {
      getId: () => ({ identifier: basename(folder) }),
      getInfo: () => ({ platform: system, operatingSystem: system, osVersion: isAndroid ? '15' : '18.2', model: isAndroid ? 'Pixel 9' : 'iPhone16,1' }),
    },
    Geolocation: { getCurrentPosition: () => ({ timestamp: Date.now(), coords: { latitude: 45.4642, longitude: 9.19, accuracy: 12, altitude: null, altitudeAccuracy: null, heading: null, speed: null } }) },
    Haptics: { vibrate: nothing, impact: nothing, notification: nothing, selectionStart: nothing, selectionChanged: nothing, selectionEnd: nothing }, // Ionic calls them, too
    KeepAwake: { keepAwake: nothing, allowSleep: nothing },
    Keyboard: isAndroid ? { show: nothing, hide: nothing, setAccessoryBarVisible: unimplemented, setStyle: unimplemented, setResizeMode: unimplemented, getResizeMode: unimplemented, setScroll: unimplemented }
      : { show: unimplemented, hide: nothing, setAccessoryBarVisible: nothing, setStyle: nothing, setResizeMode: nothing, getResizeMode: () => ({ mode: 'native' }), setScroll: nothing },
    Network: { getStatus: () => networkStatus(phone) },
    PushNotifications: {
      checkPermissions: () => ({ receive: 'granted' }),
      requestPermissions: () => ({ receive: 'granted' }),
      register: () => void phone.emit('PushNotifications', 'registration', { value: `push-${basename(folder)}` }, isAndroid),
      unregister: nothing,
      removeAllDeliveredNotifications: nothing,
    },
    SplashScreen: { hide: nothing },
    SystemBars: { setStyle: nothing, show: nothing, hide: nothing, setAnimation: nothing },
  };
}

export const networkStatus = ({ isOnline }: Handset): object => ({ connected: isOnline, connectionType: isOnline ? 'wifi' : 'none' });
