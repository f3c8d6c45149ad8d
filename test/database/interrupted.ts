/** A database as it is when the app was killed while SQLite was writing its first page, and the journal from which SQLite restores the page. */
export function interrupted(file: Uint8Array): [database: Uint8Array, journal: Uint8Array] {
  const size = 4096;
  const page = file.slice(0, size);
  const journal = new DataView(new ArrayBuffer(512 + 4 + size + 4));
  [0xd9d505f9, 0x20a163d7, 1, 0, file.length / size, 512, size].forEach((value, i) => journal.setUint32(i * 4, value)); // with one page …
  journal.setUint32(512, 1); // … the first
  new Uint8Array(journal.buffer).set(page, 516);
  let sum = 0;
  for (let at = size - 200; at > 0; at -= 200) sum += page[at]!;
  journal.setUint32(516 + size, sum);
  return [file.slice().fill(0, 100, size), new Uint8Array(journal.buffer)];
}
