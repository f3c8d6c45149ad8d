import { expect, test, vi } from 'vitest';
import { cacheFolder } from '#device/files.ts';
import { moveFromWebView } from './web-view.ts';

test('the database that an earlier version has kept in the web view is moved, with what SQLite has written beside it', async () => {
  const phone = await (await navigator.storage.getDirectory()).getDirectoryHandle('phone', { create: true });
  vi.spyOn(navigator.storage, 'getDirectory').mockResolvedValue(phone);
  const pool = await (await phone.getDirectoryHandle('.anagrafica', { create: true })).getDirectoryHandle('.opaque', { create: true });
  for (const [i, [name, content]] of [['/anagrafica.db', 'data'], ['/anagrafica.db-wal', 'log'], ['', 'nothing']].entries()) {
    const file = await (await pool.getFileHandle(String(i), { create: true })).createWritable();
    await file.write(name!.padEnd(4096, '\0') + content!);
    await file.close();
  }
  const opened: string[] = [];
  const open = async (name: string) => { opened.push(await cacheFolder.readText(name), await cacheFolder.readText(`${name}-wal`)); };
  await moveFromWebView(open);
  await moveFromWebView(open);
  expect(opened).toEqual(['data', 'log']);
});
