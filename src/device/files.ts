// The files of the app, in four places of the device.
import { Capacitor } from '@capacitor/core';
import { Directory } from '@capacitor/filesystem';
import { stored } from '#base/shared.ts';
import { BrowserFolder, DownloadFolder } from './folders/browser.ts';
import type { FileError, Folder } from './folders/folder.ts';
import { MemoryFolder } from './folders/memory.ts';
import { PhoneFolder } from './folders/phone.ts';

export { FileError, type Entry, type Folder } from './folders/folder.ts';

/** A place of the device. In a browser a folder with this name stands in for it. */
function place(name: string, directory: Directory, below?: () => string): Folder {
  if (Capacitor.isNativePlatform()) return new PhoneFolder(directory, below);
  if (typeof navigator !== 'object' || !('storage' in navigator)) return new MemoryFolder();
  return name === 'download' ? new DownloadFolder(name) : new BrowserFolder(name);
}

/** Files that the app keeps: "Ordini/CodDoc/1_coddoc.json". */
export const dataFolder = place('data', Directory.LibraryNoCloud);
/** Temporary files. They are deleted at every start. */
export const cacheFolder = place('cache', Directory.Cache);
/** Where the documents of this installation lie among those of the phone. */
export const ownDocuments = stored('ownDocuments', '');
/** Android lets no app change or write over what an earlier installation has left, or what was copied from the user's last phone. Then the documents begin elsewhere. */
export const beginOwnDocuments = (): void => { ownDocuments.value = `Veprado_${Date.now()}`; };
/** Files that other apps can open. On iOS they lie among the data of the app, which hands them out. */
export const documentsFolder = place('documents', Capacitor.getPlatform() === 'ios' ? Directory.LibraryNoCloud : Directory.Documents, () => ownDocuments.value);
/** Files that the user downloads. */
export const downloadFolder = Capacitor.getPlatform() === 'android' ? place('download', Directory.ExternalStorage, () => 'Download') : place('download', Directory.Documents);

/** Empties the cache folder. */
export const all_svuotaCache = (): Promise<void> => cacheFolder.clear();

/** The name of a file error: "NOT_FOUND_ERR". */
export const idExt_getFileErrorMsg = (error: FileError): string => error.name;
