import { expect, test } from 'vitest';
import { beginJob, JoinedWrites, lastFailure } from './joined-writes.ts';

/** A file in memory that counts what is written to it. */
class MemoryFile {
  content = new Uint8Array();
  writes = 0;
  isFull = false;

  write({ buffer, byteOffset, byteLength }: ArrayBufferView, { at = 0 } = {}): number {
    const data = new Uint8Array(buffer, byteOffset, byteLength);
    if (this.isFull) throw new DOMException('No space', 'QuotaExceededError');
    this.writes++;
    if (at + data.length > this.content.length) this.truncate(at + data.length);
    this.content.set(data, at);
    return data.length;
  }

  read(data: Uint8Array, { at = 0 } = {}): number {
    const found = this.content.subarray(at, at + data.length);
    data.set(found);
    return found.length;
  }

  truncate(size: number): void {
    const { content } = this;
    this.content = new Uint8Array(size);
    this.content.set(content.subarray(0, size));
  }

  getSize(): number { return this.content.length; }
  flush(): void {}
  close(): void {}
}

test('after any reads and writes the file is the same as one that is written directly', () => {
  let state = 7;
  const below = (end: number): number => (state = state * 48271 % 2147483647) % end;
  const [plain, behind] = [new MemoryFile(), new MemoryFile()];
  const joined = new JoinedWrites(behind);
  for (let step = 1; step <= 3000; step++) {
    if (step % 50 === 0) joined.flush();
    if (step % 50 === 10) beginJob();
    const at = below(8) * 300_000 + below(300);
    const data = new Uint32Array(below(20) ? below(125) : below(400_000)).fill(step * 1_000_003);
    const [expected, found] = [plain, joined].map((file) => {
      if (step % 101 === 0) file.truncate(at);
      else file.write(data, { at });
      const read = new Uint8Array(64);
      return [file.getSize(), step % 5 === 0 && file.read(read, { at: Math.max(at - 30, 0) }), read];
    });
    expect(found).toEqual(expected);
  }
  joined.flush();
  expect(Buffer.compare(behind.content, plain.content)).toBe(0);
});

test('the heads of pages, which SQLite writes after the pages, are written to the file together with them', () => {
  const file = new MemoryFile();
  const joined = new JoinedWrites(file);
  beginJob();
  for (let at = 32; at < 100_000; at += 8216) {
    joined.write(new Uint8Array(8192), { at: at + 24 });
    joined.write(new Uint8Array(24), { at });
  }
  expect(file.writes).toBe(0);
  joined.flush();
  expect(file.writes).toBe(1);
});

test('if there is no space, the next flush fails, and the data of earlier commits is kept', () => {
  const file = new MemoryFile();
  const joined = new JoinedWrites(file);
  joined.write(new Uint8Array(10).fill(1));
  joined.flush();
  joined.write(new Uint8Array(10).fill(2), { at: 10 }); // SQLite fills up the sector after the flush
  beginJob();
  joined.write(new Uint8Array(10).fill(3), { at: 20 });
  file.isFull = true;
  expect(() => joined.flush()).toThrow('No space');
  expect(lastFailure).toMatchObject({ name: 'QuotaExceededError' });
  expect([file.content[0], file.content[10], file.getSize()]).toEqual([1, 2, 20]);
});
