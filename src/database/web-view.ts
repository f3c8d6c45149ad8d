// Earlier versions of this app kept the database of a phone in the web view.
import { cacheFolder } from '#device/files.ts';

/** Before the content of each file the browser's engine notes its name: "/anagrafica.db-wal". */
const HEAD = 4096;

/** Moves the database out of the web view, if there is one: copies it into the cache folder, from where `open` takes it. */
export async function moveFromWebView(open: (name: string) => Promise<unknown>): Promise<void> {
  if (!('storage' in navigator)) return; // an old web view keeps no files
  const root = await navigator.storage.getDirectory();
  const pool = await root.getDirectoryHandle('.anagrafica').then((folder) => folder.getDirectoryHandle('.opaque')).catch((error: Error) => {
    if (error.name !== 'NotFoundError') throw error;
  });
  if (!pool) return;
  for await (const handle of pool.values()) {
    const file = await (handle as FileSystemFileHandle).getFile();
    const [name] = (await file.slice(0, 512).text()).split('\0');
    if (name) await cacheFolder.write(`web-view${name}`, file.slice(HEAD)); // otherwise it isn't in use
  }
  await open('web-view/anagrafica.db');
  await root.removeEntry('.anagrafica', { recursive: true });
}
