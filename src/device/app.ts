// The app as the device sees it.
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { Haptics } from '@capacitor/haptics';
import { SplashScreen } from '@capacitor/splash-screen';
import { AndroidSettings, IOSSettings, NativeSettings } from 'capacitor-native-settings';
import { getOsType } from './identity.ts';

/** Takes the start picture away when there has been time to draw something behind it. */
export function hideSplash(): void {
  setTimeout(() => void SplashScreen.hide(), getOsType() === 'Android' ? 500 : 2000);
}

/** Leaves the app. Only Android lets an app do that; a browser closes a window that a script has opened. */
export async function exitApp(): Promise<void> {
  if (getOsType() === 'Android') await App.exitApp();
  else close();
}

/** Waits until the user comes back to the app. */
export function resumed(): Promise<void> {
  return new Promise((resolve) => {
    const listening = App.addListener('resume', () => {
      void listening.then((listener) => listener.remove());
      resolve();
    });
  });
}

/** Shakes the device, where it can. */
export function vibrate(milliseconds: number): void {
  Haptics.vibrate({ duration: milliseconds }).catch(() => {});
}

/** Opens the app's own page of the device's settings, where there is one. */
export async function openAppSettings(): Promise<void> {
  if (Capacitor.isNativePlatform()) await NativeSettings.open({ optionAndroid: AndroidSettings.ApplicationDetails, optionIOS: IOSSettings.App });
}

/** Opens the location settings. A browser asks the user at once. */
export async function gps_apriSettings(): Promise<void> {
  if (Capacitor.isNativePlatform()) await NativeSettings.open({ optionAndroid: AndroidSettings.Location, optionIOS: IOSSettings.App });
  else navigator.geolocation.getCurrentPosition(() => {});
}
