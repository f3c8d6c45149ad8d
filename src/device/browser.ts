import { Browser } from '@capacitor/browser';
import { Capacitor, CapacitorCookies } from '@capacitor/core';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { once } from './app.ts';

export const isWebPage = (address: string): boolean => /^https?:\/\//i.test(address);

/** Whether a page would replace the app on a phone. */
const isInApp = (url: string): boolean => Capacitor.isNativePlatform() && new URL(url).origin === location.origin;

/** Opens a web page outside the app. */
export async function openInBrowser(url: string): Promise<void> {
  if (!isWebPage(url) || isInApp(url)) throw new Failure(text('mob.G_AddressRefused'));
  if (Capacitor.isNativePlatform()) location.assign(url); // a phone opens every address outside the app in its browser
  else open(url, '_blank', 'noopener');
}

/** Opens a web page over the app. When the user closes it, the app is there again. */
export async function openInApp(url: string): Promise<void> {
  if (!Capacitor.isNativePlatform()) return openInBrowser(url);
  if (!isWebPage(url)) throw new Failure(text('mob.G_AddressRefused'));
  await Browser.open({ url: new URL(url).href }); // iPhones refuse blanks and accents in it
}

/** Waits until the user closes the page over the app. */
export const pageClosed = (): Promise<void> => once((tell) => Browser.addListener('browserFinished', tell));

/** Whether a page keeps its cookies, and so its user's login, in a frame of the app. On iPhones no page does, and on Android none without a certificate. */
export const keepsCookies = (url: string): boolean =>
  ({ ios: false, android: /^https:/i.test(url) } as Record<string, boolean>)[Capacitor.getPlatform()] ?? true;

/** Sets a cookie for a server whose pages the app shows in a frame. A browser allows this only for the app's own address. */
export const setCookie = (url: string, key: string, value: string): Promise<void> =>
  CapacitorCookies.setCookie({ ...(Capacitor.isNativePlatform() && { url, path: '/; SameSite=None; Secure' }), key, value }); // the plugin has no options for these two

/** Deletes the cookies of all servers. In a browser the app can't. */
export async function deleteCookies(): Promise<void> {
  if (Capacitor.isNativePlatform()) await CapacitorCookies.clearAllCookies();
}

/** Lets the browser download a file. */
export function saveFile(address: string, name: string): void {
  Object.assign(document.createElement('a'), { href: address, download: name }).click();
}
