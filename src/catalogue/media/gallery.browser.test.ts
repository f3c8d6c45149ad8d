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
  const view = page.getBySelector('#pdtViewer');
  await view.getByRole('button', { name: text('mob.Cohv_Indietro') }).click();
  await expect.poll(at).toBe(2);
  await view.getByRole('button', { name: text('mob.Cohv_Avanti') }).click();
  await expect.poll(at).toBe(0);
  await back();
  await expect.poll(() => find('img360')).toBeUndefined();
  await back();
  await done;
});

test('a damaged view is told, and no gallery opens', async () => {
  await dataFolder.write(`${folder}/a.jpg`, frame);
  await dataFolder.write(`${folder}/c.seq`, frame);
  const done = opened();
  await expect.element(page.getByText('(CODE 3 - Z)')).toBeVisible();
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  await done;
  expect(find('idArtDetailGallery')).toBeUndefined();
});

test('if a company shows no main pictures, an article without others has no gallery', async () => {
  company.value = { ...company.value, settings: { IMART: 'N' } };
  await dataFolder.write(`${folder}/A_1_X`, frame);
  await opened();
  await expect.poll(() => document.querySelector('ion-toast')?.message).toBe(text('mob.G_NoData'));
});
