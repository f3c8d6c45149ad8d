// SQLite writes a page at a time, in two pieces, and each write of a browser's file goes a long way: a few large ones cost less than many small ones.

/** What SQLite does with a file of the browser. */
interface SyncFile {
  read(data: ArrayBufferView, options?: { at?: number }): number;
  write(data: ArrayBufferView, options?: { at?: number }): number;
  flush(): void;
  truncate(size: number): void;
  getSize(): number;
  close(): void;
}

const SIZE = 2 ** 20;
/** The head of a page is written after the page, and before it in the file. */
const HEAD = 24;

/** What kept the last write from its file: SQLite only says "disk I/O error". */
export let lastFailure: Error | undefined;

let job = 0;

/** To be called before each job of the database. */
export const beginJob = (): void => { job++; };

/** Joins writes to neighbouring places. They are in the file when `flush` has ended, and SQLite relies on none before that. */
export class JoinedWrites implements SyncFile {
  /** A piece of the file as it will be, and the parts of it that were written. */
  private readonly piece = new Uint8Array(SIZE);
  private start = 0;
  private parts: { from: number; to: number }[] = [];
  private flushedIn = -1;

  constructor(private readonly file: SyncFile) {}

  write({ buffer, byteOffset, byteLength }: ArrayBufferView, { at = 0 } = {}): number {
    const data = new Uint8Array(buffer, byteOffset, byteLength); // it may come as larger numbers
    // What follows a flush in the same job belongs to a commit that stands: it must not get lost with a later one that fails.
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
    this.send();
    this.file.close();
  }

  /** A part grows when the next one touches it, at either end. */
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

/** Has all files of this worker join their writes: SQLite's library opens them by itself. */
export function joinWrites(): void {
  const handles = FileSystemFileHandle.prototype as unknown as { createSyncAccessHandle(): Promise<SyncFile> };
  const { createSyncAccessHandle } = handles;
  handles.createSyncAccessHandle = async function () {
    return new JoinedWrites(await createSyncAccessHandle.call(this));
  };
}
