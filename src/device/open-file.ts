// Opens files in other apps.
import { FileOpener } from '@capacitor-community/file-opener';
import { Capacitor } from '@capacitor/core';
import { Share } from '@capacitor/share';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { isWebPage, openInApp, saveFile } from './browser.ts';
import { mimeTypeOf } from './file-types.ts';
import { getOsType } from './identity.ts';

/** Turns the address that a folder's `url` returns into the address of the file itself: file:///path. Other addresses stay as they are. */
export function idExt_annullaWebviewFileSrc(address: string): string {
  const root = Capacitor.convertFileSrc('/');
  const start = root === '/' ? -1 : address.indexOf(root); // a browser has no such addresses
  return start < 0 ? address : `file:///${address.slice(start + root.length).split('?')[0]}`;
}

/** Opens a file in another app, and a web address over this one. In a browser the file is downloaded. */
export async function all_apriFile(address: string, mimeType: string, title = ''): Promise<void> {
  const file = idExt_annullaWebviewFileSrc(address);
  if (isWebPage(file)) return openInApp(file);
  if (getOsType() !== 'Android') return shareFile(file, title);
  await FileOpener.open({ filePath: file, contentType: mimeType || mimeTypeOf(title) }).catch((error: Error & { code?: string }) => {
    throw error.code === '8' ? new Failure(`${text('mob.G_NoAppForFile')}\n${title}`, { cause: error }) : error;
  });
}

/** Hands a file to the apps that can send or print it. In a browser it is downloaded. */
export async function shareFile(address: string, title: string): Promise<void> {
  if (getOsType()) await share([idExt_annullaWebviewFileSrc(address)], title);
  else saveFile(address, title);
}

/** Hands files to the app that the user chooses. With a text, iOS leaves out the apps that take only a file. */
export async function share(files: readonly string[], title: string, text?: string): Promise<void> {
  await Share.share({ files: [...files], title, ...text && { text }, dialogTitle: title }).catch((error: Error) => {
    if (!/cancel|in progress/i.test(error.message)) throw error; // the user has closed the panel, or tapped twice
  });
}
