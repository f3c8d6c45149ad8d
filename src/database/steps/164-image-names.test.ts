import { expect, test } from 'vitest';
import { dataFolder } from '#device/files.ts';
import { after } from './164-image-names.ts';

test('images lose the vertical bars in their names, also in renamed folders', async () => {
  const images = 'Articoli/ImgArticoli/5';
  for (const name of ['A|B/x|y.jpg', 'A|B/plain.jpg', 'AB/x|y.jpg', 'c|d|e.jpg']) await dataFolder.write(`${images}/${name}`, name);
  await after();
  const names = async (folder: string) => (await dataFolder.list(folder)).map(({ name }) => name).sort();
  expect(await names(images)).toEqual(['AB', 'A_B', 'c_d_e.jpg']);
  expect([await names(`${images}/A_B`), await names(`${images}/AB`)]).toEqual([['plain.jpg', 'x_y.jpg'], ['x|y.jpg']]);
  expect(await dataFolder.readText(`${images}/A_B/x_y.jpg`)).toBe('A|B/x|y.jpg');
  await dataFolder.remove('Articoli');
});
