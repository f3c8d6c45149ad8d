// What the older app has left on a phone. Its database was a file of its own, outside the web view.
import { Capacitor } from '@capacitor/core';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { dataFolder, place, type Folder } from './files.ts';
import { PhoneFolder } from './folders/phone.ts';

const NAME = 'anagrafica.db';

/** The folders that can contain the database. In a browser another folder stands in for them. */
async function places(): Promise<Folder[]> {
  switch (Capacitor.getPlatform()) {
    case 'ios': return [Directory.Library, Directory.Documents].map((directory) => new PhoneFolder(directory));
    case 'android': {
      const { uri } = await Filesystem.getUri({ path: '', directory: Directory.Data });
      return [new PhoneFolder(undefined, uri.replace(/[^/]+\/*$/, 'databases'))]; // beside the folder with the app's data
    }
    default: return [place('databases', Directory.Data)];
  }
}

interface Found { readonly folder: Folder; readonly path: string; readonly size: number }

/** Finds the database and what SQLite has written beside it: all files whose names begin like its own. */
async function find(): Promise<Found[]> {
  for (const folder of await places()) {
    const paths = [''];
    for (const path of paths) { // it grows meanwhile, so that the upper folders come first
      const entries = await folder.list(path).catch((error: unknown) => {
        if (!path) throw error;
        return []; // the system has folders there that the app can't read
      });
      const found = entries.filter((entry) => !entry.folder && entry.name.startsWith(NAME));
      if (found.length > 0) return found.map(({ name, size }) => ({ folder, path: `${path}/${name}`, size }));
      const below = path.split('/').length < 3 ? entries.filter((entry) => entry.folder) : []; // deeper there are only pictures and documents
      paths.push(...below.map(({ name }) => `${path}/${name}`));
    }
  }
  return [];
}

export interface OlderDatabase {
  /** The file in pieces. */
  pieces(): AsyncGenerator<Uint8Array>;
  /** What SQLite had not yet put into the file when the app was closed, by the end of the name: "-wal". */
  logs(): Promise<Readonly<Record<string, Uint8Array>>>;
  /** Renames the files, so that nobody finds them here again. */
  setAside(): Promise<void>;
}

/** The database of the older app, if there is one. */
export async function olderDatabase(): Promise<OlderDatabase | undefined> {
  const files = await find();
  const database = files.find(({ path, size }) => path.endsWith(`/${NAME}`) && size > 0);
  if (!database) return undefined;
  const { folder, path } = database;
  const ends = ['-wal', '-journal'].filter((end) => files.some((file) => file.path === path + end && file.size > 0));
  return {
    pieces: () => folder.pieces(path),
    logs: async () => Object.fromEntries(await Promise.all(ends.map(async (end) => [end, await folder.read(path + end)] as const))),
    async setAside() {
      for (const end of ['', ...ends]) await folder.move(path + end, `${path}.old${end}`);
    },
  };
}

/** Moves the other files of the older app to those of this one: on Android they lie one level deeper. */
export async function moveOlderFiles(): Promise<void> {
  for (const { name } of await dataFolder.list('files')) await dataFolder.move(`files/${name}`, name);
}

/** Deletes the database of the older app, also after it was set aside. */
export async function removeOlderDatabase(): Promise<void> {
  for (const { folder, path } of await find()) await folder.remove(path);
}
