// The parts that all kinds of folders have in common.
import { text } from '#base/texts.ts';
import { queues } from '#base/turns.ts';

export interface Entry { readonly name: string; readonly folder: boolean; readonly size: number; readonly changed: number }

const names = [
  'NOT_FOUND_ERR', 'SECURITY_ERR', 'ABORT_ERR', 'NOT_READABLE_ERR', 'ENCODING_ERR', 'NO_MODIFICATION_ALLOWED_ERR',
  'INVALID_STATE_ERR', 'SYNTAX_ERR', 'INVALID_MODIFICATION_ERR', 'QUOTA_EXCEEDED_ERR', 'TYPE_MISMATCH_ERR', 'PATH_EXISTS_ERR',
];

/** An error with a file. A name that isn't listed becomes "Unknown Error" with the code 0. */
export class FileError extends Error {
  readonly code: number;
  constructor(name: string, path: string, options?: ErrorOptions) {
    super(name === 'QUOTA_EXCEEDED_ERR' ? text('mob.G_DeviceFull') : `${name} ${path}`, options);
    this.code = names.indexOf(name) + 1;
    this.name = names[this.code - 1] ?? 'Unknown Error';
  }
}

/** The files below one place of the device. Paths are relative to it: "Ordini/CodDoc/1_coddoc.json". */
export interface Folder {
  /** Lists a folder. A folder that doesn't exist is empty: it is created with its first file. */
  list(path?: string): Promise<Entry[]>;
  read(path: string): Promise<Uint8Array<ArrayBuffer>>;
  readText(path: string): Promise<string>;
  /** The content of a file that may be large. A browser doesn't load it into memory. */
  file(path: string): Promise<Blob>;
  /** The same in pieces, of which only one is in memory at a time. */
  pieces(path: string): AsyncGenerator<Uint8Array<ArrayBuffer>>;
  /** Writes a file and creates missing folders. The old file stays until the new one is complete. */
  write(path: string, content: string | Uint8Array | Blob): Promise<void>;
  /** Moves or renames a file, and replaces the one that is there. */
  move(from: string, to: string): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  /** Deletes a file, or a folder with everything in it. It is no error if it doesn't exist. */
  remove(path: string): Promise<void>;
  /** Deletes everything in the folder. What can't be deleted stays. */
  clear(): Promise<void>;
  /** The address of a file for an `<img>` or a viewer. */
  url(path: string): Promise<string>;
}

/** Splits a path into its parts. It may begin with "/" or "./", but can't lead out of the folder. */
export function partsOf(path: string): string[] {
  const parts = path.split('/').filter((part) => part && part !== '.');
  if (parts.includes('..')) throw new FileError('SECURITY_ERR', path);
  return parts;
}

const keyOf = (path: string): string => partsOf(path).join('/');

/** Files are read and written in pieces of this size. A large file in one piece would fill the memory. */
export const PIECE = 3 * 2 ** 20;

const unfinished = '.unfinished';
let writes = 0;

/** Each kind of folder implements the abstract functions. The others are the same for all. */
export abstract class AnyFolder implements Folder {
  /** A file that is being replaced can't be read, nor replaced by another one. */
  private readonly inTurn = queues();

  protected abstract entries(path: string): Promise<Entry[]>;
  abstract file(path: string): Promise<Blob>;
  /** Writes a new file. */
  protected abstract store(path: string, content: Blob): Promise<void>;
  /** Moves a file to its final place, and replaces an older one there. */
  protected abstract replace(from: string, to: string): Promise<void>;
  protected abstract erase(path: string): Promise<void>;

  async list(path = ''): Promise<Entry[]> {
    return (await this.entries(path)).filter(({ name }) => !name.includes(unfinished));
  }

  async write(path: string, content: string | Uint8Array | Blob): Promise<void> {
    await this.inTurn(keyOf(path), async () => {
      if (typeof content === 'string' && await this.holds(path, content)) return;
      const beside = `${path}.${writes++}${unfinished}`;
      try {
        await this.store(beside, content instanceof Blob ? content : new Blob([content as BlobPart]));
        await this.replace(beside, path);
      } catch (error) {
        await this.erase(beside).catch(() => {});
        throw error;
      }
    });
  }

  /** Whether a file has this text already. */
  private holds(path: string, content: string): Promise<boolean> {
    return this.file(path).then(async (file) => await file.text() === content).catch(() => false);
  }

  async remove(path: string): Promise<void> {
    if (partsOf(path).length) await this.erase(path);
  }

  async clear(): Promise<void> {
    for (const { name } of await this.entries('')) await this.erase(name).catch(() => {});
  }

  async *pieces(path: string): AsyncGenerator<Uint8Array<ArrayBuffer>> {
    const file = await this.file(path);
    for (let start = 0; start < file.size; start += PIECE) yield new Uint8Array(await file.slice(start, start + PIECE).arrayBuffer());
  }

  async read(path: string): Promise<Uint8Array<ArrayBuffer>> {
    return this.inTurn(keyOf(path), async () => new Uint8Array(await (await this.file(path)).arrayBuffer()));
  }

  async readText(path: string): Promise<string> {
    return this.inTurn(keyOf(path), async () => (await this.file(path)).text());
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
