import { expect, test } from 'vitest';
import type { Folder } from './folder.ts';

const names = async (folder: Folder, path?: string) => (await folder.list(path)).map((entry) => entry.name + (entry.folder ? '/' : '')).toSorted();

/** The tests that every kind of folder must pass. */
export function folderBehaves(folder: Folder): void {
  test('writes, lists, reads, copies, moves and removes', async () => {
    await folder.write('/Società/./Però/città.json', 'a longer text');
    await folder.write('Società/Però/città.json', 'è €');
    await folder.write('Società/bytes.bin', new Uint8Array([0, 255]));
    expect([await names(folder), await names(folder, 'Società')]).toEqual([['Società/'], ['Però/', 'bytes.bin']]);
    const [entry] = await folder.list('Società/Però/');
    expect([await folder.readText('Società/Però/città.json'), entry!.size, new Date(entry!.changed).getFullYear() >= 2026]).toEqual(['è €', 6, true]);

    await folder.move('Società', 'New/deep/Place');
    await folder.copy('New/deep/Place/bytes.bin', 'New/deep/Place/Però/città.json');
    await folder.move('New/deep/Place/bytes.bin', './New/deep/Place/bytes.bin');
    expect([await names(folder), await names(folder, 'New/deep/Place')]).toEqual([['New/'], ['Però/', 'bytes.bin']]);
    expect([...(await folder.read('New/deep/Place/Però/città.json'))]).toEqual([0, 255]);

    await folder.remove('New');
    await folder.remove('New/deep/Place/bytes.bin');
    expect([await names(folder), await names(folder, 'New/deep/Place')]).toEqual([[], []]);
  });

  test('of the contents that are written to a file at the same time the last one stays, and meanwhile the file can be read', async () => {
    const contents = Array.from({ length: 100 }, (_, i) => `${i}`.repeat(5000));
    await Promise.all([folder.write('same', 'long'.repeat(1_000_000)), folder.write('./same', contents[0]!)]);
    let writing = true;
    const written = (async () => {
      for (const content of contents) await folder.write('same', content);
      writing = false;
    })();
    while (writing) expect(contents).toContain(await folder.readText('same'));
    await written;
    await folder.remove('same');
  });

  test('says what went wrong', async () => {
    await folder.write('folder/file', '');
    await expect(folder.readText('nowhere/file')).rejects.toMatchObject({ name: 'NOT_FOUND_ERR', code: 1 });
    await expect(folder.copy('nowhere', 'folder/other')).rejects.toMatchObject({ code: 1 });
    await expect(folder.read('folder')).rejects.toMatchObject({ name: 'TYPE_MISMATCH_ERR', code: 11 });
    await expect(folder.write('folder/../../secret', '')).rejects.toMatchObject({ name: 'SECURITY_ERR', code: 2 });
    await folder.remove('folder');
  });
}
