import type { AsyncZippable, Unzipped } from 'fflate';
import { FileError, type Folder } from './files.ts';

interface Place { readonly folder: Folder; readonly path: string }

/** Packs a file, or a folder with everything in it, into an archive. */
export async function zipUnzip_zippa(source: Place, target: Place): Promise<void> {
  const name = source.path.split('/').at(-1)!;
  const content = { [name]: await contentOf(source) };
  const { zip } = await import('fflate'); // loaded here because it is rarely needed
  const archive = await new Promise<Uint8Array>((resolve, reject) => zip(content, (error, bytes) => (error ? reject(error) : resolve(bytes))));
  await target.folder.write(target.path, archive);
}

async function contentOf({ folder, path }: Place): Promise<Uint8Array | AsyncZippable> {
  try {
    return await folder.read(path);
  } catch (error) {
    if ((error as FileError).name !== 'TYPE_MISMATCH_ERR') throw error;
  }
  const entries = await folder.list(path);
  return Object.fromEntries(await Promise.all(entries.map(async ({ name }) => [name, await contentOf({ folder, path: `${path}/${name}` })] as const)));
}

/** Unpacks an archive into a folder. Entries that point outside the folder are left out. */
export async function zipUnzip_unzippa(archive: Place, target: Place): Promise<void> {
  const packed = await archive.folder.read(archive.path);
  const { unzip } = await import('fflate');
  const files = await new Promise<Unzipped>((resolve, reject) => unzip(packed, (error, files) => (error ? reject(error) : resolve(files))));
  for (const [name, content] of Object.entries(files)) {
    if (!name.endsWith('/') && !name.split(/[\\/]/).includes('..')) await target.folder.write(`${target.path}/${name}`, content);
  }
}
