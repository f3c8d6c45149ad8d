// What all kinds of folders share.
export interface Entry { readonly name: string; readonly folder: boolean; readonly size: number; readonly changed: number }

const names = [
  'NOT_FOUND_ERR', 'SECURITY_ERR', 'ABORT_ERR', 'NOT_READABLE_ERR', 'ENCODING_ERR', 'NO_MODIFICATION_ALLOWED_ERR',
  'INVALID_STATE_ERR', 'SYNTAX_ERR', 'INVALID_MODIFICATION_ERR', 'QUOTA_EXCEEDED_ERR', 'TYPE_MISMATCH_ERR', 'PATH_EXISTS_ERR',
];

/** What went wrong with a file; any other name is "Unknown Error" with the code 0. */
export class FileError extends Error {
  readonly code: number;
  constructor(name: string, path: string, options?: ErrorOptions) {
    super(`${name} ${path}`, options);
    this.code = names.indexOf(name) + 1;
    this.name = names[this.code - 1] ?? 'Unknown Error';
  }
}

/** The files below one place of the device. Paths are relative to it: "Ordini/CodDoc/1_coddoc.json". */
export interface Folder {
  /** Empty when the folder is not there: folders come with their first file. */
  list(path?: string): Promise<Entry[]>;
  read(path: string): Promise<Uint8Array<ArrayBuffer>>;
  readText(path: string): Promise<string>;
  /** Makes missing folders. The old file stays whole until the new one is. */
  write(path: string, content: string | Uint8Array | Blob): Promise<void>;
  /** Replaces a file of the new name. */
  move(from: string, to: string): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  /** Removes a file, or a folder with all below; what is not there is gone already. */
  remove(path: string): Promise<void>;
  /** Removes all that is in it; what can't be removed stays. */
  clear(): Promise<void>;
  /** An address for an `<img>` or a viewer. */
  url(path: string): Promise<string>;
}

/** The parts of a path; it may begin with "/" or "./" and never leaves its folder. */
export function partsOf(path: string): string[] {
  const parts = path.split('/').filter((part) => part && part !== '.');
  if (parts.includes('..')) throw new FileError('SECURITY_ERR', path);
  return parts;
}

const unfinished = '.unfinished';
let writes = 0;

/** A kind of folder says how it finds, stores and removes; the rest follows. */
export abstract class AnyFolder implements Folder {
  protected abstract entries(path: string): Promise<Entry[]>;
  protected abstract file(path: string): Promise<Blob>;
  /** Writes a new file. */
  protected abstract store(path: string, content: Blob): Promise<void>;
  /** Gives a file its place, where an older one may be. */
  protected abstract replace(from: string, to: string): Promise<void>;
  protected abstract erase(path: string): Promise<void>;

  async list(path = ''): Promise<Entry[]> {
    return (await this.entries(path)).filter(({ name }) => !name.includes(unfinished));
  }

  async write(path: string, content: string | Uint8Array | Blob): Promise<void> {
    const beside = `${path}.${writes++}${unfinished}`;
    try {
      await this.store(beside, content instanceof Blob ? content : new Blob([content as BlobPart]));
      await this.replace(beside, path);
    } catch (error) {
      await this.erase(beside).catch(() => {});
      throw error;
    }
  }

  async remove(path: string): Promise<void> {
    if (partsOf(path).length) await this.erase(path);
  }

  async clear(): Promise<void> {
    for (const { name } of await this.entries('')) await this.erase(name).catch(() => {});
  }

  async read(path: string): Promise<Uint8Array<ArrayBuffer>> {
    return new Uint8Array(await (await this.file(path)).arrayBuffer());
  }

  async readText(path: string): Promise<string> {
    return (await this.file(path)).text();
  }

  async copy(from: string, to: string): Promise<void> {
    const file = await this.file(from).catch((error: FileError) => {
      if (error.name !== 'TYPE_MISMATCH_ERR') throw error;
    });
    if (file) await this.write(to, file);
    else for (const { name } of await this.list(from)) await this.copy(`${from}/${name}`, `${to}/${name}`);
  }

  async move(from: string, to: string): Promise<void> {
    if (partsOf(from).join('/') === partsOf(to).join('/')) return;
    await this.copy(from, to);
    await this.remove(from);
  }

  async url(path: string): Promise<string> {
    return URL.createObjectURL(await this.file(path));
  }
}
