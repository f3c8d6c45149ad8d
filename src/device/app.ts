// What the device can do with the app: close it, notice that the user comes back, vibrate, open settings.
import { App } from '@capacitor/app';
import { Capacitor, type PluginListenerHandle } from '@capacitor/core';
import { Haptics } from '@capacitor/haptics';
import { SplashScreen } from '@capacitor/splash-screen';
import { AndroidSettings, IOSSettings, NativeSettings } from 'capacitor-native-settings';
import { getOsType } from './identity.ts';

/** Hides the start picture after a moment, when the first screen is drawn. */
export function hideSplash(): void {
  setTimeout(() => void SplashScreen.hide(), getOsType() === 'Android' ? 500 : 2000);
}

/** Closes the app. Only Android allows this. A browser closes only a window that was opened by a script. */
export async function exitApp(): Promise<void> {
  if (getOsType() === 'Android') await App.exitApp();
  else close();
}

/** Waits for an event of a plugin: `once((tell) => App.addListener('resume', tell))`. */
export const once = (listen: (tell: () => void) => Promise<PluginListenerHandle>): Promise<void> => new Promise((resolve) => {
  const listening = listen(() => {
    void listening.then((listener) => listener.remove());
    resolve();
  });
});

/** Waits until the user comes back to the app. */
export const resumed = (): Promise<void> => once((tell) => App.addListener('resume', tell));

/** Lets the device vibrate if it can. */
export function vibrate(milliseconds: number): void {
  Haptics.vibrate({ duration: milliseconds }).catch(() => {});
}

/** Opens the page of the app in the device's settings. A browser has none. */
export async function openAppSettings(): Promise<void> {
  if (Capacitor.isNativePlatform()) await NativeSettings.open({ optionAndroid: AndroidSettings.ApplicationDetails, optionIOS: IOSSettings.App });
}

/** Opens the location settings. A browser asks for the permission instead. */
export async function gps_apriSettings(): Promise<void> {
  if (Capacitor.isNativePlatform()) await NativeSettings.open({ optionAndroid: AndroidSettings.Location, optionIOS: IOSSettings.App });
  else navigator.geolocation.getCurrentPosition(() => {});
}
