import { blobOf, FileError, partsOf, Storage, type Content, type Entry } from './folder.ts';

/** A folder that is gone with the program, for tests in Node. */
export class MemoryFolder extends Storage {
  private readonly files = new Map<string, File>();

  async list(path = ''): Promise<Entry[]> {
    const parts = partsOf(path);
    const entries = new Map<string, Entry>();
    for (const file of this.below(path)) {
      const [name, ...rest] = partsOf(file.name).slice(parts.length) as [string, ...string[]];
      entries.set(name, rest.length ? { name, folder: true, size: 0, changed: 0 } : { name, folder: false, size: file.size, changed: file.lastModified });
    }
    return [...entries.values()];
  }

  async write(path: string, content: Content): Promise<void> {
    const key = partsOf(path).join('/');
    this.files.set(key, new File([blobOf(content)], key));
  }

  async remove(path: string): Promise<void> {
    this.files.delete(partsOf(path).join('/'));
    for (const { name } of this.below(path)) this.files.delete(name);
  }

  protected async file(path: string): Promise<Blob> {
    const file = this.files.get(partsOf(path).join('/'));
    if (!file) throw new FileError(this.below(path).length ? 'TYPE_MISMATCH_ERR' : 'NOT_FOUND_ERR', path);
    return file;
  }

  private below(path: string): File[] {
    const start = partsOf(path).map((part) => `${part}/`).join('');
    return [...this.files.values()].filter(({ name }) => name.startsWith(start));
  }
}
