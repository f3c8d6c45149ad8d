import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { all_caricaMimeType } from '#device/file-types.ts';
import { cacheFolder } from '#device/files.ts';
import { offerFiles } from '../../test/offer-files.ts';
import { button } from '../../test/page.ts';
import { all_selezionaAllegato, pickOfType, type PickedAttachment } from './picked.ts';
import './screens/crop-picture.ts';
import './screens/picked-files.ts';

const photos = { id_tipo_allegato: 1, descrizione: 'Photos', dimensione_max: 100, estensioni: 'jpg, pdf', ottimizza_img: 'S' };

beforeEach(all_caricaMimeType);

async function drawing(name: string, width: number, height: number): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d');
  return new File([await canvas.convertToBlob({ type: name.endsWith('png') ? 'image/png' : 'image/jpeg' })], name);
}

async function pick(files: readonly File[], type = photos): Promise<PickedAttachment[]> {
  offerFiles(...files);
  const picked = pickOfType(type, { most: 5 });
  await button(text('mob.G_Galleria')).click();
  await button(text('mob.G_Ok')).click();
  return picked;
}

test.each<[name: string, size: [number, number], sent: string, size: [number, number]]>([
  ['a.JPG', [4000, 3000], 'a.jpeg', [1920, 1440]],
  ['a.jpg', [3000, 4000], 'a.jpeg', [1440, 1920]],
  ['a.jpg', [1000, 700], 'a.jpg', [1000, 700]],
  ['a.png', [1000, 700], 'a.jpeg', [1000, 700]],
  ['a.HEIC', [1000, 700], 'a.jpeg', [1000, 700]],
])('the picture %s with the size %s is sent as %s with the size %s', async (name, size, sent, [width, height]) => {
  const [picked] = await pick([await drawing(name, ...size)]);
  expect(picked).toMatchObject({ nome: sent, descrizione: 'a' });
  expect(await createImageBitmap(await cacheFolder.file(picked!.path))).toMatchObject({ width, height });
});

test('two pictures with the same name are two files', async () => {
  const files = [await drawing('a.jpg', 10, 10), await drawing('a.jpg', 20, 20), await drawing('a.png', 30, 30)];
  const picked = await pick(files);
  const widths = await Promise.all(picked.map(async ({ path }) => (await createImageBitmap(await cacheFolder.file(path))).width));
  expect([picked.map(({ nome }) => nome), widths]).toEqual([['a.jpg', 'a.jpg', 'a.jpeg'], [10, 20, 30]]);
});

test('a photo that only an iPhone can read leaves other phones as it is', async () => {
  const [picked] = await pick([new File(['heic'], 'a.HEIC')]);
  expect(picked).toMatchObject({ nome: 'a.HEIC', mime_type: 'image/heic' });
});

test('a file without an extension gets the one of its type', async () => {
  const [picked] = await pick([new File(['%PDF'], 'offer 1', { type: 'application/pdf' })]);
  expect(picked).toMatchObject({ nome: 'offer 1.pdf', mime_type: 'application/pdf' });
});

test('a photo is named after the moment at which it was taken', async () => {
  offerFiles(await drawing('image.jpg', 10, 10));
  const picked = pickOfType(photos);
  await button(text('mob.G_ScattaFoto')).click();
  await button(text('mob.G_Ok')).click();
  expect((await picked)[0]?.nome).toMatch(/^\d\d-\d\d-\d{4} \d\d\.\d\d\.jpg$/);
});

test('a picture is cropped to the frame on it', async () => {
  await import('cropperjs'); // the app has loaded it before, so that its frame could be placed before the panel is there
  offerFiles(await drawing('a.jpg', 1000, 500));
  const picked = pickOfType(photos);
  await button(text('mob.G_Galleria')).click();
  await button(text('mob.G_Menu')).click();
  await page.getByText(text('mob.All_Ritaglia')).click();
  await expect.element(page.getByRole('heading', { name: text('mob.All_Ritaglia') })).toBeVisible();
  await button(text('mob.G_Ok')).last().click();
  await expect.poll(() => document.querySelector('.crop')).toBeNull();
  await button(text('mob.G_Ok')).click();
  const { width, height } = await createImageBitmap(await cacheFolder.file((await picked)[0]!.path));
  expect([width, height].map((side) => Math.round(side / 10))).toEqual([80, 40]);
});

test('a file that is too large, empty or damaged is shown with the reason, but not attached', async () => {
  const files = [new File([new Uint8Array(102_401)], 'large.pdf'), new File([], 'empty.pdf'), new File(['no picture'], 'damaged.jpg'), new File([new Uint8Array(102_400)], `${'x'.repeat(300)}.PDF`)];
  offerFiles(...files);
  const picked = pickOfType(photos, { most: 5 });
  await button(text('mob.G_Galleria')).click();
  await expect.element(page.getByText(`${text('mob.G_FileTroppoGrande')} (MAX : 100Kb)`)).toBeVisible();
  await expect.element(page.getByText(text('mob.G_ImpossibileAccedereAlFile'))).toBeVisible();
  await expect.element(page.getByText('CONVERSION_ERROR')).toBeVisible();
  await page.getByLabelText(text('mob.G_DescrizioneAllegato')).fill('Offer');
  await button(text('mob.G_Ok')).click();
  expect(await picked).toMatchObject([{ nome: `${'x'.repeat(251)}.PDF`, mime_type: 'application/pdf', descrizione: 'Offer' }]);
});

test('the user chooses the type if there are several; whoever cancels anywhere attaches nothing', async () => {
  await expect(all_selezionaAllegato(db, { area: 'DOCUM', company: 1 })).rejects.toThrow(text('mob.G_NoTipiAllegati'));
  const type = { area_allegato: 'DOCUM', sn_upload: 'S' };
  await insert(db, 'allegato_tipo', [{ ...type, id_tipo_allegato: 1, descrizione: 'Photos' }, { ...type, id_tipo_allegato: 2, descrizione: 'Offers' }]);
  const cancelled = all_selezionaAllegato(db, { area: 'DOCUM', company: 1 });
  await button(text('mob.G_Annulla')).click();
  expect(await cancelled).toEqual([]);
  offerFiles();
  const unchosen = all_selezionaAllegato(db, { area: 'DOCUM', company: 1, type: 2 });
  await button(text('mob.G_Sfoglia')).click();
  expect(await unchosen).toEqual([]);
  offerFiles(await drawing('a.jpg', 1, 1));
  const dropped = all_selezionaAllegato(db, { area: 'DOCUM', company: 1 });
  await button('Offers').click();
  await button(text('mob.G_Galleria')).click();
  await button(text('mob.G_Annulla')).click();
  expect(await dropped).toEqual([]);
});
