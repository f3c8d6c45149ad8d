import { strToU8, zipSync } from 'fflate';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { cacheFolder, dataFolder } from '#device/files.ts';
import { attempt } from '#ui/act.ts';
import { back, find } from '#ui/stack.ts';
import { show } from '../../../test/page.ts';
import { openGallery } from './gallery.ts';
import './screens/gallery.ts';
import './screens/turning-panel.ts';

const folder = 'Articoli/ImgArticoli/1/A_1 X';
const article = { id_articolo: '1', cod_art: 'A/1 X', descr_art: 'Vest', id_az_mrv: 1 };
const frame = strToU8('no picture, but a file');
const pages = (): string[] => [...document.querySelectorAll('.gallery figure')].map(({ textContent }) => textContent.trim());
const opened = () => attempt(() => openGallery(db, article));

beforeEach(async () => {
  company.value = { ...company.value, id: 1, settings: {} };
  await dataFolder.remove('Articoli');
  await cacheFolder.clear();
  show();
});

test('pictures, films and views stand in the order of their names; a view is unpacked into its own folder and turns', async () => {
  const names = ['b.jpg', 'a.mp4', 'c.seq'];
  const archive = zipSync({ '2.png': frame, '1.png': frame, '../outside.png': frame, '3.png': frame });
  for (const name of names) await dataFolder.write(`${folder}/${name}`, name.endsWith('seq') ? archive : frame);
  await cacheFolder.write('tmp360/old.seq/1.png', frame);
  const done = opened();
  await expect.poll(pages).toEqual([text('mob.Doc_PremiPerAvviareVideo'), 'Cod. A/1 X', text('mob.Doc_PremiPerVisualizzare')]);
  expect((await cacheFolder.list('tmp360')).map(({ name }) => name)).toEqual(['c.seq']);
  expect((await cacheFolder.list('tmp360/c.seq')).map(({ name }) => name).sort()).toEqual(['1.png', '2.png', '3.png']);
  await page.getByRole('button', { name: text('mob.Doc_PremiPerVisualizzare') }).click();
  const at = () => [...document.querySelectorAll('.img')].findIndex((image) => image.matches('[data-shown]'));
  await expect.poll(at).toBe(0);
  await page.getByRole('button', { name: text('mob.Cohv_Indietro') }).last().click();
  await expect.poll(at).toBe(2);
  await page.getByRole('button', { name: text('mob.Cohv_Avanti') }).click();
  await expect.poll(at).toBe(0);
  await back();
  await expect.poll(() => find('img360')).toBeUndefined();
  await back();
  await done;
});

test.each([
  ['a damaged view is told, and', { 'a.jpg': frame, 'c.seq': frame }, {}, '(CODE 3 - Z)'],
  ['if pictures of articles are switched off, and there is only the main one,', { 'A_1_X': frame }, { IMART: 'N' }, undefined],
])('%s no gallery opens', async (_, files, settings, told) => {
  company.value = { ...company.value, settings };
  for (const [name, content] of Object.entries(files)) await dataFolder.write(`${folder}/${name}`, content);
  const done = opened();
  if (told) {
    await expect.element(page.getByText(told)).toBeVisible();
    await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  }
  await done;
  expect(find('idArtDetailGallery')).toBeUndefined();
});
