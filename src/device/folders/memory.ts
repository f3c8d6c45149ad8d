import { AnyFolder, FileError, partsOf, type Entry } from './folder.ts';

/** A folder in memory, for tests in Node. */
export class MemoryFolder extends AnyFolder {
  private readonly files = new Map<string, File>();

  protected async entries(path: string): Promise<Entry[]> {
    const parts = partsOf(path);
    const entries = new Map<string, Entry>();
    for (const file of this.below(path)) {
      const [name, ...rest] = partsOf(file.name).slice(parts.length) as [string, ...string[]];
      entries.set(name, rest.length ? { name, folder: true, size: 0, changed: 0 } : { name, folder: false, size: file.size, changed: file.lastModified });
    }
    return [...entries.values()];
  }

  protected async store(path: string, content: Blob): Promise<void> {
    const key = partsOf(path).join('/');
    this.files.set(key, new File([content], key));
  }

  protected async replace(from: string, to: string): Promise<void> {
    await this.store(to, await this.file(from));
    await this.erase(from);
  }

  protected async erase(path: string): Promise<void> {
    this.files.delete(partsOf(path).join('/'));
    for (const { name } of this.below(path)) this.files.delete(name);
  }

  async file(path: string): Promise<Blob> {
    const file = this.files.get(partsOf(path).join('/'));
    if (!file) throw new FileError(this.below(path).length ? 'TYPE_MISMATCH_ERR' : 'NOT_FOUND_ERR', path);
    return file;
  }

  private below(path: string): File[] {
    const start = partsOf(path).map((part) => `${part}/`).join('');
    return [...this.files.values()].filter(({ name }) => name.startsWith(start));
  }
}
