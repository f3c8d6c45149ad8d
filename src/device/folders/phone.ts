import { Capacitor } from '@capacitor/core';
import { Filesystem, type Directory, type FileInfo, type FilesystemPlugin } from '@capacitor/filesystem';
import { fromBase64, toBase64 } from '#base/base64.ts';
import { AnyFolder, FileError, partsOf, PIECE, type Entry } from './folder.ts';

type Phone = Omit<FilesystemPlugin, 'downloadFile' | 'addListener' | 'removeAllListeners'>;

/** A folder in one of the phone's standard places or, without one, at an address: "file:///data/user/0/…". `below` says where it lies there. */
export class PhoneFolder extends AnyFolder {
  constructor(private readonly directory: Directory | undefined, private readonly below = () => '', private readonly phone: Phone = Filesystem) { super(); }

  protected async entries(path: string): Promise<Entry[]> {
    if (!await this.info(path)) return [];
    const { files } = await named(path, this.phone.readdir(this.at(path)));
    return files.map(({ name, type, size, mtime }) => ({ name, folder: type === 'directory', size, changed: mtime }));
  }

  protected async store(path: string, content: Blob): Promise<void> {
    const place = this.at(path);
    for (let start = 0; start === 0 || start < content.size; start += PIECE) {
      const data = toBase64(new Uint8Array(await content.slice(start, start + PIECE).arrayBuffer()));
      await named<unknown>(path, start ? this.phone.appendFile({ ...place, data }) : this.phone.writeFile({ ...place, data, recursive: true }));
    }
  }

  protected async replace(from: string, to: string): Promise<void> {
    await named(to, this.phone.rename({ from: this.at(from).path, to: this.at(to).path, directory: this.directory }));
  }

  protected async erase(path: string): Promise<void> {
    const info = await this.info(path);
    if (info) await named(path, info.type === 'file' ? this.phone.deleteFile(this.at(path)) : this.phone.rmdir({ ...this.at(path), recursive: true }));
  }

  override async move(from: string, to: string): Promise<void> {
    await named(from, this.phone.rename(await this.way(from, to)));
  }

  override async copy(from: string, to: string): Promise<void> {
    await named(from, this.phone.copy(await this.way(from, to)));
  }

  /** The address says how old the file is. Otherwise the web view would go on showing the picture that was there before. */
  override async url(path: string): Promise<string> {
    const { uri, mtime } = await this.existing(path);
    return `${Capacitor.convertFileSrc(uri)}?${mtime}`;
  }

  async file(path: string): Promise<Blob> {
    const pieces: BlobPart[] = [];
    for await (const piece of this.pieces(path)) pieces.push(piece);
    return new Blob(pieces);
  }

  override async *pieces(path: string): AsyncGenerator<Uint8Array<ArrayBuffer>> {
    const { size, type } = await this.existing(path);
    if (type === 'directory') throw new FileError('TYPE_MISMATCH_ERR', path);
    for (let offset = 0; offset < size; offset += PIECE) {
      const { data } = await named(path, this.phone.readFile({ ...this.at(path), offset, length: PIECE }));
      yield fromBase64(data as string);
    }
  }

  private at(path: string): { path: string; directory: Directory | undefined } {
    return { path: [this.below(), ...partsOf(path)].filter(Boolean).join('/'), directory: this.directory };
  }

  private info(path: string): Promise<FileInfo | undefined> {
    return this.phone.stat(this.at(path)).catch((error: Rejection) => {
      if (!isMissing(error)) throw errorOf(path, error);
      return undefined;
    });
  }

  private async existing(path: string): Promise<FileInfo> {
    const info = await this.info(path);
    if (!info) throw new FileError('NOT_FOUND_ERR', path);
    return info;
  }

  private async way(from: string, to: string): Promise<{ from: string; to: string; directory: Directory | undefined }> {
    await this.existing(from);
    const { path, directory } = this.at(to);
    const parent = path.slice(0, Math.max(0, path.lastIndexOf('/')));
    if (parent) await this.phone.mkdir({ path: parent, directory, recursive: true }).catch(() => {}); // it exists already
    return { from: this.at(from).path, to: path, directory };
  }
}

interface Rejection { readonly code?: string; readonly message?: string }

/** Whether this says that a file doesn't exist. An iPhone only says that it can't tell anything about the file. */
const isMissing = ({ code }: Rejection): boolean => code === 'OS-PLUG-FILE-0008' || (code === 'OS-PLUG-FILE-0013' && Capacitor.getPlatform() === 'ios');

/** Gives the phone's errors our names, if there is one. */
function errorOf(path: string, error: Rejection): FileError {
  const { code, message = '' } = error;
  return new FileError(code === 'OS-PLUG-FILE-0007' ? 'SECURITY_ERR' : message.includes('ENOSPC') ? 'QUOTA_EXCEEDED_ERR' : message, path, { cause: error });
}

const named = <T>(path: string, work: Promise<T>): Promise<T> => work.catch((error: Rejection) => { throw errorOf(path, error); });
