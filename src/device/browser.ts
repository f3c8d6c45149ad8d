import { Browser } from '@capacitor/browser';
import { Capacitor } from '@capacitor/core';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';

/** Opens a web page outside the app. */
export async function openInBrowser(url: string): Promise<void> {
  checked(url);
  if (Capacitor.isNativePlatform()) location.assign(url); // a phone hands every address but the app's own to its browser
  else open(url, '_blank', 'noopener');
}

/** Opens a web page over the app; closing it leads back. */
export async function openInApp(url: string): Promise<void> {
  checked(url);
  await Browser.open({ url });
}

function checked(url: string): void {
  if (!/^https?:\/\//i.test(url)) throw new Failure(text('mob.G_AddressRefused'));
}
