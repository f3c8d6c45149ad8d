import { expect, test } from 'vitest';
import { folderBehaves } from './folders/behaviour.ts';
import { BrowserFolder } from './folders/browser.ts';

const folder = new BrowserFolder('files-test');
folderBehaves(folder);

test('a write that is killed half-way leaves the old file, and nothing else to be seen', async () => {
  await folder.write('killed/a.json', 'old');
  const frame = document.body.appendChild(document.createElement('iframe'));
  const root = await frame.contentWindow!.navigator.storage.getDirectory();
  const killed = await (await root.getDirectoryHandle('files-test')).getDirectoryHandle('killed');
  const writer = await (await killed.getFileHandle('a.json')).createWritable();
  await writer.write('new');
  frame.remove();
  expect([await folder.readText('killed/a.json'), (await folder.list('killed')).length]).toEqual(['old', 1]);
  await folder.write('killed/a.json', 'newer');
  expect(await folder.readText('killed/a.json')).toBe('newer');
  await folder.remove('killed');
});

test('a folder of many files', async () => {
  const names = Array.from({ length: 1000 }, (_, i) => `${i}.jpg`);
  await Promise.all(names.map((name) => folder.write(`many/${name}`, name)));
  expect((await folder.list('many')).map(({ name }) => name).toSorted()).toEqual(names.toSorted());
  await folder.remove('many');
});
