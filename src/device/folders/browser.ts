import { saveFile } from '../browser.ts';
import { AnyFolder, FileError, partsOf, type Entry } from './folder.ts';

type Movable = FileSystemFileHandle & { move(folder: FileSystemDirectoryHandle, name: string): Promise<void> }; // the types don't know this function yet

/** A folder in the private file system of the app's address. */
export class BrowserFolder extends AnyFolder {
  constructor(private readonly place: string) { super(); }

  protected async entries(path: string): Promise<Entry[]> {
    const folder = await this.folder(path, partsOf(path)).catch(unlessMissing);
    const entries: Promise<Entry>[] = [];
    for await (const handle of folder?.values() ?? []) entries.push(entryOf(handle));
    return Promise.all(entries);
  }

  protected async store(path: string, content: Blob): Promise<void> {
    const handle = await this.handle(path, true);
    await named(path, async () => {
      const writer = await handle.createWritable();
      await writer.write(content);
      await writer.close();
    });
  }

  protected async replace(from: string, to: string): Promise<void> {
    const handle = await this.handle(from) as Movable;
    await this.inFolder(to, (folder, name) => handle.move(folder, name));
  }

  protected async erase(path: string): Promise<void> {
    await this.inFolder(path, (folder, name) => folder.removeEntry(name, { recursive: true })).catch(unlessMissing);
  }

  async file(path: string): Promise<Blob> {
    const handle = await this.handle(path);
    return named(path, () => handle.getFile());
  }

  // A file can be deleted while it is read.
  override read(path: string): Promise<Uint8Array<ArrayBuffer>> {
    return named(path, () => super.read(path));
  }

  override readText(path: string): Promise<string> {
    return named(path, () => super.readText(path));
  }

  private handle(path: string, create = false): Promise<FileSystemFileHandle> {
    return this.inFolder(path, (folder, name) => folder.getFileHandle(name, { create }), create);
  }

  /** Calls a function with the folder of a file and the name of the file in it. */
  private async inFolder<T>(path: string, work: (folder: FileSystemDirectoryHandle, name: string) => Promise<T>, create = false): Promise<T> {
    const parts = partsOf(path);
    const name = parts.pop() ?? '';
    const folder = await this.folder(path, parts, create);
    return named(path, () => work(folder, name));
  }

  private folder(path: string, parts: string[], create = false): Promise<FileSystemDirectoryHandle> {
    return named(path, async () => {
      let folder = await navigator.storage.getDirectory();
      for (const part of [this.place, ...parts]) folder = await folder.getDirectoryHandle(part, { create });
      return folder;
    });
  }
}

/** A folder whose files are also downloaded by the browser. */
export class DownloadFolder extends BrowserFolder {
  override async write(path: string, content: string | Uint8Array | Blob): Promise<void> {
    await super.write(path, content);
    saveFile(await this.url(path), partsOf(path).at(-1)!);
  }
}

async function entryOf(handle: FileSystemDirectoryHandle | FileSystemFileHandle): Promise<Entry> {
  if (handle.kind === 'directory') return { name: handle.name, folder: true, size: 0, changed: 0 };
  const { size, lastModified } = await handle.getFile();
  return { name: handle.name, folder: false, size, changed: lastModified };
}

/** Translates the names of the browser's errors: "NotFoundError" becomes NOT_FOUND_ERR. */
async function named<T>(path: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    const { name } = error as DOMException;
    const ours = name === 'TypeError' ? 'ENCODING_ERR' : name.replace(/(?<=[a-z])(?=[A-Z])/g, '_').replace(/Error$/, 'ERR').toUpperCase();
    throw new FileError(ours, path, { cause: error });
  }
}

function unlessMissing(error: FileError): undefined {
  if (error.name !== 'NOT_FOUND_ERR') throw error;
}
