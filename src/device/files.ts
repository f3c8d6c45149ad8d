// The files of the app, in four places of the device.
import { BrowserFolder } from './folders/browser.ts';
import type { Folder } from './folders/folder.ts';
import { MemoryFolder } from './folders/memory.ts';

export { FileError, type Entry, type Folder } from './folders/folder.ts';

const place = (name: string): Folder => (typeof navigator === 'object' && 'storage' in navigator ? new BrowserFolder(name) : new MemoryFolder());

/** What the app keeps: "Ordini/CodDoc/1_coddoc.json". */
export const dataFolder = place('data');
/** Emptied at every start. */
export const cacheFolder = place('cache');
/** What other apps of the device may open. */
export const documentsFolder = place('documents');
/** What the user takes away. */
export const downloadFolder = place('download');
