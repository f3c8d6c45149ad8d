import { beforeEach, describe, expect, test, vi } from 'vitest';
import { settaAziendaDefault } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { addressOf } from '#ui/picture-address.ts';
import { answer } from '../../../backoffice/answer.ts';
import { pictures } from '../../../backoffice/articles/pictures.ts';
import { expectToSurvive } from '../../../test/broken-off.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { downloadPictures, removeOldPictures, syncPictures } from './download.ts';
import { mainPicture } from './files.ts';
import { idArt_loading_img, idArt_syncGalleriaImg, idArt_syncImgPunt } from './online.ts';
import { fitted } from './picture.ts';

let db: Database;
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue(); // files that the server doesn't have
  db = await newDevice();
  await idS_getDitteUtente(db, 'art');
});

const names = async (folder: string): Promise<string[]> => (await dataFolder.list(`Articoli/${folder}`)).map(({ name }) => name).sort();

/** The pictures of all articles of a company. */
async function content(company: number): Promise<string[]> {
  const articles = await names(`ImgArticoli/${company}`);
  const paths = await Promise.all([...articles.map((code) => `ImgArticoli/${company}/${code}`), `ImgColori/${company}`, `ImgClsArt/${company}`]
    .map(async (folder) => (await names(folder)).map((name) => `${folder}/${name}`)));
  return paths.flat().sort();
}

test('wherever a download breaks off, nothing is lost, and the next one completes it', async () => {
  await replaceSettings(db, { IMONL: 'N' }, 2);
  await syncPictures(db, 2);
  const since = Date.now() - 1;
  pictures.change(onServer(2), '1001-1', { gone: true });
  pictures.change(onServer(2), '1002-0', { fields: { def: 'Nuova.png', nome: 'Nuova.png' } });
  for (const id of ['1008-0', '1009-0', 'C_NER', 'A_C1_1']) pictures.change(onServer(2), id, { fields: { nome: `${id}.png`, link: 'img/a.png' } });
  await expectToSurvive(db, () => syncPictures(db, 2, since), () => content(2));
  expect([await names('ImgArticoli/2/TR1'), await names('ImgArticoli/2/VT1')]).toEqual([['TR1', 'Vista_frontale.png'], ['Nuova.png', 'VT1', 'Vista_frontale.png']]);
});

test('a picture is stored in the folder of its article, and can be deleted again, whatever is in its name', async () => {
  const image = { codart: 'AB/12', nome: 'AB/12', link: 'img/a.png' };
  await downloadPictures(db, 1, [image, { ...image, nome: '../di lato.png' }, { ...image, nome: 'smarrita.png', link: 'smarrite/a.png' }, { ...image, nome: 'senza.png', link: '' }]);
  expect(await names('ImgArticoli/1/AB_12')).toEqual(['.._di_lato.png', 'AB_12']);
  expect(mainPicture(1, 'AB/12')).toBe('Articoli/ImgArticoli/1/AB_12/AB_12');
  await downloadPictures(db, 1, [{ ...image, nome: '../di lato.png', link: '', tp_mod: 'C' }]);
  expect(await names('ImgArticoli/1/AB_12')).toEqual(['AB_12']);
});

test('without main pictures from the server, the default picture of an article becomes the main one', async () => {
  const picture = { codart: 'AB/12', nome: 'di fronte.png', def: 'di fronte.png', link: 'img/a.png' };
  await downloadPictures(db, 1, [picture]);
  expect(await names('ImgArticoli/1/AB_12')).toEqual(['di_fronte.png']);
  const address = addressOf(mainPicture(2, 'AB/12'));
  await downloadPictures(db, 2, [picture]);
  expect(await names('ImgArticoli/2/AB_12')).toEqual(['AB_12', 'di_fronte.png']);
  const first = address.value;
  await downloadPictures(db, 2, [picture]);
  expect([first, address.value]).toEqual([expect.stringMatching(/./), expect.not.stringMatching(first)]);
  await downloadPictures(db, 2, [{ codart: 'AB/12', nome: 'AB/12', tp_mod: 'C' }]);
  expect(address.value).toBe('');
});

test('a lost connection is tried again before the download fails', async () => {
  const fetch = vi.fn<typeof globalThis.fetch>().mockRejectedValue(new TypeError('Failed to fetch'));
  vi.stubGlobal('fetch', fetch);
  await expect(downloadPictures(db, 1, [{ nome: 'a.png', link: 'img/a.png' }])).rejects.toThrow('Failed to fetch');
  expect(fetch).toHaveBeenCalledTimes(4);
});

test('a picture that the server never delivers keeps nobody else waiting, and is asked for again', async () => {
  const asked = vi.fn<(url: string, init?: RequestInit) => Promise<Response>>((url, init) => answer(new Request(url, init)));
  vi.stubGlobal('fetch', asked);
  const attempts = async (since?: number): Promise<number> => {
    asked.mockClear();
    await syncPictures(db, 1, since);
    return asked.mock.calls.filter(([url]) => url.includes('/guasti/')).length;
  };
  await insert(db, 'articoli', [{ id_articolo: '1092', id_az_mrv: 1, cod_art: 'VT10' }]);
  expect([await attempts(), await attempts(Date.now())]).toEqual([4, 4]);
  expect([await names('ImgArticoli/1/VT10'), await names('ImgColori/1')]).toEqual([['VT10_di_lato.png'], ['C_BLU', 'C_ROS', 'C_VER']]);
  await removeOldPictures(db, 1);
  expect(await attempts(Date.now())).toBe(4);
  await db.run(sql`DELETE FROM articoli`);
  await removeOldPictures(db, 1);
  expect(await attempts(Date.now())).toBe(0);
});

test.each([
  [400, 800, 'png', 100, 'XY580;320'], [800, 400, null, 100, 'XY640;240'], [400, 820, 'gif', 100, 'XY596;320'], [400, 800, '', 50, 'XY630;320'], [400, 800, 'mp4', 100, ''],
])('on a screen of %i by %i a file of type %s is asked for in a size that fits', (width, height, type, around, size) => {
  vi.stubGlobal('screen', { width, height });
  expect(fitted('a', type, around)).toBe(`a${size}`);
});

describe('when the pictures of articles are only downloaded when they are shown', () => {
  const article = { id_articolo: '1001', cod_art: 'TR1', whenlog_img: null };
  const checked = async (): Promise<unknown> => (await db.select<{ whenlog_img: number }>(sql`SELECT whenlog_img FROM articoli`))[0]!.whenlog_img;
  beforeEach(async () => {
    await replaceSettings(db, { IMONL: 'S' }, 1);
    await settaAziendaDefault(db, 1);
    await insert(db, 'articoli', [{ id_articolo: '1001', id_az_mrv: 1, tp_qta: '' }]);
  });

  test('the synchronisation brings the others', async () => {
    await syncPictures(db, 1);
    expect([await names('ImgArticoli/1'), await names('ImgColori/1')]).toEqual([[], ['C_BLU', 'C_ROS', 'C_VER']]);
  });

  test('if the company no longer wants that, the synchronisation brings also those that have not changed for long', async () => {
    await syncPictures(db, 1);
    await replaceSettings(db, { IMONL: 'N' }, 1);
    await syncPictures(db, 1, Date.now());
    expect(await names('ImgArticoli/1/TR1')).toContain('TR1');
    await dataFolder.remove('Articoli/ImgArticoli/1');
    await syncPictures(db, 1, Date.now());
    expect(await names('ImgArticoli/1')).toEqual([]);
  });

  test('a page brings those that are new, and removes deleted ones', async () => {
    const done = idArt_syncImgPunt(db, [article]);
    expect(idArt_loading_img.value).toEqual(['1001']);
    await done;
    expect([idArt_loading_img.value, await names('ImgArticoli/1/TR1')]).toEqual([[], ['TR1']]);
    const time = await checked() as number;
    expect(time).toBeGreaterThan(0);
    await idArt_syncImgPunt(db, [{ ...article, whenlog_img: time }]);
    expect(await checked()).toBe(time); // otherwise a list that follows its articles would ask for ever
    pictures.change(onServer(1), '1001-0', { gone: true });
    await idArt_syncImgPunt(db, [{ ...article, whenlog_img: time }]);
    expect(await names('ImgArticoli/1/TR1')).toEqual([]);
  });

  test('a gallery replaces the pictures of its article', async () => {
    await dataFolder.write('Articoli/ImgArticoli/1/TR1/vecchia.png', '');
    await idArt_syncGalleriaImg(db, '1001', 'TR1');
    expect(await names('ImgArticoli/1/TR1')).toEqual(['TR1', 'TR1_di_lato.png']);
  });
});
