import { expect, test, vi } from 'vitest';
import { server } from 'vitest/browser';
import { folderBehaves } from './folders/behaviour.ts';
import { BrowserFolder } from './folders/browser.ts';

const folder = new BrowserFolder('files-test');
folderBehaves(folder);

// WebKit reads a file that has changed meanwhile, so nothing fails there.
test.runIf(server.browser === 'chromium')('after a write that fails half-way the old file is there, and no other', async () => {
  const root = await navigator.storage.getDirectory();
  const source = await root.getFileHandle('source', { create: true });
  const fill = async (text: string) => {
    const writer = await source.createWritable();
    await writer.write(text);
    await writer.close();
  };
  await fill('new');
  const unreadable = new Blob(['half of it', await source.getFile()]);
  await fill('changed meanwhile');
  await folder.write('kept/a.json', 'old');
  await expect(folder.write('kept/a.json', unreadable)).rejects.toMatchObject({ name: 'NOT_READABLE_ERR', code: 4 });
  await expect(folder.write('kept/b.json', unreadable)).rejects.toMatchObject({ code: 4 });
  expect([await folder.readText('kept/a.json'), (await folder.list('kept')).length]).toEqual(['old', 1]);
  await folder.remove('kept');
  await root.removeEntry('source');
});

test('after a write that is killed half-way the old file is there, and no other', async () => {
  await folder.write('killed/a.json', 'old');
  const page = `<script type="module">
    import { BrowserFolder } from '${new URL('./folders/browser.ts', import.meta.url).href}';
    void new BrowserFolder('files-test').write('killed/a.json', new Blob(Array(100).fill(new Uint8Array(1e6))));
  </script>`;
  const frame = document.createElement('iframe');
  frame.src = URL.createObjectURL(new Blob([page], { type: 'text/html' }));
  document.body.append(frame);
  const killed = await (await (await navigator.storage.getDirectory()).getDirectoryHandle('files-test')).getDirectoryHandle('killed');
  await vi.waitUntil(async () => {
    for await (const name of killed.keys()) if (name !== 'a.json') return true;
    return false;
  }, { interval: 1, timeout: 60_000 });
  frame.remove();
  expect([await folder.readText('killed/a.json'), (await folder.list('killed')).length]).toEqual(['old', 1]);
  await folder.remove('killed');
});

test('a folder can hold many files', async () => {
  const names = Array.from({ length: 1000 }, (_, i) => `${i}.jpg`);
  await Promise.all(names.map((name) => folder.write(`many/${name}`, name)));
  expect((await folder.list('many')).map(({ name }) => name).toSorted()).toEqual(names.toSorted());
  await folder.remove('many');
});

test('a file that is deleted while it is read fails like any that can\'t be read', async () => {
  for (let i = 0; i < 20; i++) {
    await folder.write('list.json', 'long'.repeat(100_000));
    const read = folder.readText('list.json').catch(({ name }: Error) => name);
    await new Promise((resolve) => setTimeout(resolve, i / 5));
    await folder.clear();
    expect(await read).toMatch(/^long|^NOT_(FOUND|READABLE)_ERR$/);
  }
});
