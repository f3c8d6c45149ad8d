import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { MemoryFolder } from './folders/memory.ts';
import { zipUnzip_zippa } from './zip.ts';

test('a file and a folder are packed with their names', async () => {
  const folder = new MemoryFolder();
  await folder.write('tmp/perché.json', '{}');
  await folder.write('tmp/foto/1.jpg', 'one');
  const contentOf = async (path: string) => {
    await zipUnzip_zippa({ folder, path }, { folder, path: 'a.zip' });
    return Object.fromEntries(Object.entries(unzipSync(await folder.read('a.zip'))).map(([name, bytes]) => [name, strFromU8(bytes)]));
  };
  expect(await contentOf('tmp/perché.json')).toEqual({ 'perché.json': '{}' });
  expect(await contentOf('tmp')).toEqual({ 'tmp/': '', 'tmp/foto/': '', 'tmp/perché.json': '{}', 'tmp/foto/1.jpg': 'one' });
  await expect(contentOf('nowhere')).rejects.toMatchObject({ code: 1 });
});
