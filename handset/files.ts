// The files of the phone. Each system has its own places for them, and its own way to refuse.
import { appendFile, cp, mkdir, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { Rejection, type Options, type Plugin, type System } from './plugin.ts';

/** The folder of each place. All others are in the last one. */
const places: Readonly<Record<System, Readonly<Record<string, string>>>> = {
  android: { CACHE: 'cache', TEMPORARY: 'cache', EXTERNAL_STORAGE: 'sdcard', DOCUMENTS: 'sdcard/Documents', other: 'files' },
  ios: { CACHE: 'Library/Caches', TEMPORARY: 'tmp', LIBRARY: 'Library', LIBRARY_NO_CLOUD: 'Library/NoCloud', other: 'Documents' },
};

export const uriOf = (path: string): string => `file://${path.split('/').map(encodeURIComponent).join('/')}`;
export const pathOf = (address: string): string => (address.startsWith('file:') ? decodeURIComponent(new URL(address).pathname) : address);

export const typeOf = (path: string): Promise<'directory' | 'file' | undefined> =>
  stat(path).then((info) => (info.isDirectory() ? 'directory' : 'file'), () => undefined);

const reasons = {
  7: 'user denied permission request', 8: 'file does not exist', 9: 'not supported for this kind of file', 10: 'Directory already exists, cannot be overwritten.',
  11: 'Missing parent directory', 12: 'Cannot delete directory with children', 13: 'the operation failed',
};
const refuse = (code: keyof typeof reasons): never => { throw new Rejection(reasons[code], `OS-PLUG-FILE-${String(code).padStart(4, '0')}`); };

/** The plugin for files. Its files lie below `folder`. */
export async function filesystem(system: System, folder: string): Promise<Plugin> {
  const isAndroid = system === 'android';
  for (const place of Object.values(places[system])) await mkdir(join(folder, place), { recursive: true });

  const at = ({ path, directory }: Options): string => (directory ? join(folder, places[system][directory] ?? places[system].other!, path) : pathOf(path));
  const missing = (): never => refuse(isAndroid ? 8 : 13); // iOS only says that it has failed
  const bytes = ({ data, encoding }: Options): Buffer => Buffer.from(data, encoding ? 'utf8' : 'base64');
  const infoOf = async (path: string): Promise<object> => {
    const info = await stat(path).catch(missing);
    return { name: basename(path), type: info.isDirectory() ? 'directory' : 'file', size: info.size, mtime: Math.round(info.mtimeMs), ctime: Math.round(info.birthtimeMs), uri: uriOf(path) };
  };
  const needParent = async (path: string, recursive = false): Promise<void> => {
    if (!recursive && !await typeOf(dirname(path))) refuse(11);
    await mkdir(dirname(path), { recursive: true });
  };
  /** Where a file or folder is copied or moved. A file there is replaced, but not a folder. */
  const way = async ({ from, to, directory, toDirectory = directory }: Options): Promise<[string, string]> => {
    const [source, target] = [at({ path: from, directory }), at({ path: to, directory: toDirectory })];
    const [moved, there] = [await typeOf(source), await typeOf(target)];
    if (!moved) missing();
    if (there === 'directory' || (there && moved === 'directory')) refuse(isAndroid ? (there === moved ? 10 : 9) : 13);
    if (!await typeOf(dirname(target))) refuse(isAndroid ? 11 : 13);
    return [source, target];
  };
  return {
    getUri: (options) => ({ uri: uriOf(at(options)) }),
    stat: (options) => infoOf(at(options)),
    async readdir(options) {
      const path = at(options);
      return { files: await Promise.all((await readdir(path).catch(missing)).map((name) => infoOf(join(path, name)))) };
    },
    async readFile({ offset = 0, length = 0, encoding, ...options }) {
      const content = await readFile(at(options)).catch(missing);
      return { data: content.subarray(offset, length > 0 ? offset + length : undefined).toString(encoding ? 'utf8' : 'base64') };
    },
    async writeFile({ recursive, ...options }) {
      await needParent(at(options), recursive);
      await writeFile(at(options), bytes(options)).catch(() => refuse(isAndroid ? 9 : 13));
      return { uri: uriOf(at(options)) };
    },
    async appendFile({ recursive, ...options }) {
      await needParent(at(options), recursive);
      await appendFile(at(options), bytes(options));
    },
    async mkdir({ recursive, ...options }) {
      if (await typeOf(at(options))) refuse(10);
      await needParent(at(options), recursive);
      await mkdir(at(options));
    },
    async rmdir({ recursive = false, ...options }) {
      const entries = await readdir(at(options)).catch(missing);
      if (!recursive && entries.length > 0) refuse(12);
      await rm(at(options), { recursive: true });
    },
    deleteFile: (options) => rm(at(options), { recursive: !isAndroid }).catch(() => refuse(8)),
    async rename(options) { await rename(...await way(options)); },
    async copy(options) {
      const [source, target] = await way(options);
      await cp(source, target, { recursive: true });
      return { uri: uriOf(target) };
    },
  };
}
