import { Browser } from '@capacitor/browser';
import { Capacitor, CapacitorCookies } from '@capacitor/core';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';

export const isWebPage = (address: string): boolean => /^https?:\/\//i.test(address);

/** Opens a web page outside the app. */
export async function openInBrowser(url: string): Promise<void> {
  if (!isWebPage(url)) throw new Failure(text('mob.G_AddressRefused'));
  if (Capacitor.isNativePlatform()) location.assign(url); // a phone hands every address but the app's own to its browser
  else open(url, '_blank', 'noopener');
}

/** Opens a web page over the app; closing it leads back. */
export async function openInApp(url: string): Promise<void> {
  if (!isWebPage(url)) throw new Failure(text('mob.G_AddressRefused'));
  await Browser.open({ url });
}

/** Sets a cookie for a server whose pages the app shows in a frame. A browser lets us do that for the app's own address only. */
export const setCookie = (url: string, key: string, value: string): Promise<void> =>
  CapacitorCookies.setCookie({ ...(Capacitor.isNativePlatform() && { url }), key, value });

/** Has the browser download a file. */
export function saveFile(address: string, name: string): void {
  Object.assign(document.createElement('a'), { href: address, download: name }).click();
}
