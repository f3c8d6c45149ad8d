import { appendFile, cp, mkdir, mkdtemp, open, readdir, rename, rm, rmdir, stat, unlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { Directory, type FileInfo, type FilesystemPlugin } from '@capacitor/filesystem';
import { afterAll, expect, test } from 'vitest';
import { folderBehaves } from './behaviour.ts';
import { PhoneFolder } from './phone.ts';

const root = await mkdtemp(join(tmpdir(), 'phone-'));
afterAll(() => rm(root, { recursive: true }));
const at = (path: string): string => join(root, path);
const info = async (path: string): Promise<FileInfo> => {
  const found = await stat(at(path));
  return { name: path.split('/').at(-1)!, type: found.isFile() ? 'file' : 'directory', size: found.size, mtime: found.mtimeMs, uri: `file://${at(path)}` };
};
const parentOf = (path: string, recursive?: boolean) => recursive && mkdir(dirname(at(path)), { recursive });

/** Stores files on the disk of this computer in the way of the phone's plugin: folders for a new file must be created first. */
const phone = {
  stat: ({ path }) => info(path),
  readdir: async ({ path }) => ({ files: await Promise.all((await readdir(at(path))).map((name) => info(join(path, name)))) }),
  readFile: async ({ path, offset = 0, length = 0 }) => {
    const file = await open(at(path));
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, offset);
    await file.close();
    return { data: buffer.subarray(0, bytesRead).toString('base64') };
  },
  writeFile: async ({ path, data, recursive }) => {
    await parentOf(path, recursive);
    await writeFile(at(path), data as string, 'base64');
    return { uri: path };
  },
  appendFile: ({ path, data }) => appendFile(at(path), data, 'base64'),
  mkdir: async ({ path, recursive }) => { await parentOf(path, recursive); await mkdir(at(path)); },
  deleteFile: ({ path }) => unlink(at(path)),
  rmdir: ({ path, recursive }) => (recursive ? rm(at(path), { recursive }) : rmdir(at(path))),
  rename: ({ from, to }) => rename(at(from), at(to)),
  copy: async ({ from, to }) => { await cp(at(from), at(to), { recursive: true }); return { uri: to }; },
} as Partial<FilesystemPlugin> as FilesystemPlugin;

const folder = new PhoneFolder(Directory.Data, 'Download', phone);
folderBehaves(folder);

test('a file that is written in several pieces is read unchanged', async () => {
  const bytes = Uint8Array.from({ length: 7_000_001 }, (_, i) => i * 31 + (i >> 8));
  await folder.write('large.bin', bytes);
  expect(Buffer.compare(await folder.read('large.bin'), bytes)).toBe(0);
});

test('after a write that fails the old file is there, and no other', async () => {
  await folder.write('kept/a.json', 'old');
  const full = new PhoneFolder(Directory.Data, 'Download', { ...phone, appendFile: () => Promise.reject(new Error('No space left')) });
  await expect(full.write('kept/a.json', new Uint8Array(4_000_000))).rejects.toMatchObject({ name: 'Unknown Error', code: 0 });
  expect([await folder.readText('kept/a.json'), (await folder.list('kept')).length]).toEqual(['old', 1]);
});
