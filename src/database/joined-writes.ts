// SQLite writes each page in two pieces. In a browser each write to a file is slow, so many small writes are joined into a few large ones.

/** The functions of a browser's file that SQLite uses. */
interface SyncFile {
  read(data: ArrayBufferView, options?: { at?: number }): number;
  write(data: ArrayBufferView, options?: { at?: number }): number;
  flush(): void;
  truncate(size: number): void;
  getSize(): number;
  close(): void;
}

const SIZE = 2 ** 20;
/** The length of a page's head. It stands before the page in the file, but SQLite writes it after the page. */
const HEAD = 24;

/** The reason why the last write failed. SQLite itself only reports "disk I/O error". */
export let lastFailure: Error | undefined;

let job = 0;
const opened = new Set<JoinedWrites>();

/** Must be called before each job of the database. It throws if the browser has closed the files. */
export function beginJob(): void {
  job++;
  for (const file of opened) file.getSize();
}

/** Joins writes to places that are close together. They are in the file after `flush`, and SQLite doesn't rely on them before. */
export class JoinedWrites implements SyncFile {
  /** A part of the file with the new content, and the ranges in it that were written. */
  private readonly piece = new Uint8Array(SIZE);
  private start = 0;
  private parts: { from: number; to: number }[] = [];
  private flushedIn = -1;

  constructor(private readonly file: SyncFile) {}

  write({ buffer, byteOffset, byteLength }: ArrayBufferView, { at = 0 } = {}): number {
    const data = new Uint8Array(buffer, byteOffset, byteLength); // the data may come as an array of larger numbers
    // Data that is written after a flush in the same job belongs to a finished commit. It must not be lost if a later commit fails.
    if (data.length > SIZE - HEAD || this.flushedIn === job) {
      this.send();
      this.put(data, at);
      return data.length;
    }
    if (at < this.start || at + data.length > this.start + SIZE) this.send();
    if (this.parts.length === 0) this.start = Math.max(at - HEAD, 0);
    const from = at - this.start;
    this.piece.set(data, from);
    this.note(from, from + data.length);
    return data.length;
  }

  read(data: ArrayBufferView, { at = 0 } = {}): number {
    if (at < this.start + SIZE && at + data.byteLength > this.start) this.send();
    return this.file.read(data, { at });
  }

  flush(): void {
    this.send();
    this.file.flush();
    this.flushedIn = job;
  }

  truncate(size: number): void {
    this.send();
    this.file.truncate(size);
  }

  getSize(): number {
    return Math.max(this.file.getSize(), ...this.parts.map(({ to }) => this.start + to));
  }

  close(): void {
    opened.delete(this);
    this.send();
    this.file.close();
  }

  /** Adds a written range, and joins it with the last ones if they touch. */
  private note(from: number, to: number): void {
    for (let last = this.parts.at(-1); last && from <= last.to && to >= last.from; last = this.parts.at(-1)) {
      from = Math.min(from, last.from);
      to = Math.max(to, last.to);
      this.parts.pop();
    }
    this.parts.push({ from, to });
  }

  private send(): void {
    const { start, parts } = this;
    this.parts = [];
    for (const { from, to } of parts) this.put(this.piece.subarray(from, to), start + from);
  }

  private put(data: Uint8Array, at: number): void {
    try {
      if (this.file.write(data, { at }) < data.length) throw new Error('A file was written in part only');
    } catch (error) {
      lastFailure = error as Error;
      throw error;
    }
  }
}

/** Makes all files of this worker join their writes. This changes the browser's function, because SQLite's library opens the files itself. */
export function joinWrites(): void {
  const handles = FileSystemFileHandle.prototype as unknown as { createSyncAccessHandle(): Promise<SyncFile> };
  const { createSyncAccessHandle } = handles;
  handles.createSyncAccessHandle = async function () {
    const file = new JoinedWrites(await createSyncAccessHandle.call(this));
    opened.add(file);
    return file;
  };
}
