// Saves files of the server on the device, where other apps can open and change them.
import { Failure } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import { all_downloadFile } from '#core/server/download.ts';
import { address } from '#core/server/request.ts';
import { documentsFolder } from '#device/files.ts';
import { split } from './rules/limits.ts';
import { all_creaFileTimestamp, isAside } from './signature/edits.ts';

/** A file that was saved. */
export interface SavedFile {
  readonly name: string;
  /** Its path in `documentsFolder`. */
  readonly path: string;
  /** In bytes. */
  readonly size: number;
  readonly last_edit: number;
}

/** A file that is signed in another app. */
export interface SignedFileEntry extends SavedFile {
  /** Whether it was signed or edited. */
  readonly firmato: boolean;
}

/** The files that were saved in a folder, by their names. */
export const savedIn = async (folder: string): Promise<SavedFile[]> => (await documentsFolder.list(folder))
  .filter(({ name, folder }) => !folder && !isAside(name))
  .map(({ name, size, changed }) => ({ name, path: `${folder}/${name}`, size, last_edit: changed }))
  .sort((a, b) => (a.name < b.name ? -1 : 1));

/** Downloads files of the server into a folder, beside those that are there. With a name they are called "name.pdf", "name_1.pdf" and so on. */
export async function all_salvaAllegati(paths: readonly string[], folder: string, called = ''): Promise<SavedFile[]> {
  for (const [i, path] of paths.filter(Boolean).entries()) {
    const own = path.slice(path.lastIndexOf('/') + 1);
    const name = safeName(called ? `${called}${i ? `_${i}` : ''}${split(own)[1]}` : own);
    await all_downloadFile(documentsFolder, `${folder}/${name}`, address.value + path)
      .catch((error: Error) => { throw new Failure(`7 - ${name} - ${error.message}`, { cause: error }); });
  }
  return savedIn(folder);
}

/** Where a new set of files is put together. There is one place for all, so that what a killed app has left there goes with the next set. */
const beside = 'Veprado/new';

/**
 * Replaces the files of a folder by those that a function puts into another one. The old ones stay until all new ones are there, so that nobody signs half of
 * a set. What the files are like is noted, so that a change by another app is noticed.
 */
export async function replaceFolder(folder: string, fill: (beside: string) => Promise<unknown>): Promise<SavedFile[]> {
  await documentsFolder.remove(beside);
  await fill(beside);
  await all_creaFileTimestamp(beside);
  await documentsFolder.remove(folder);
  await documentsFolder.move(beside, folder);
  return savedIn(folder);
}

/** Replaces the files of a folder by those of the server. */
export const replaceFiles = (paths: readonly string[], folder: string): Promise<SavedFile[]> =>
  replaceFolder(folder, (beside) => all_salvaAllegati(paths, beside));
