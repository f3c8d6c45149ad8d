// Downloads the pictures of articles, colours and classes.
import { step } from '#base/failure.ts';
import { among, asCode, asText, listOf, needed, recordOf, type Read, type Reader } from '#base/reading.ts';
import { stored } from '#base/shared.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { companySince, listFromServer } from '#core/server/calls.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { renewAddress } from '#ui/picture-address.ts';
import { mainPicture, pictureFolder, pictureName, type PictureKind } from './files.ts';
import { downloadPictureFiles, fitted, giveUpPictures } from './picture.ts';

/** A picture as the server sends it. */
const picture = recordOf({
  /** The name of the file. */
  nome: needed(asCode),
  link: asText,
  ext: asCode,
  /** The code of the article that it belongs to. */
  codart: asCode,
  /** The name of this article's default picture. */
  def: asCode,
  /** What happened to the picture: I added, M changed, C deleted. */
  tp_mod: among('I', 'M', 'C'),
});
export const pictureList = listOf(picture, 'codart', 'nome');
export type Picture = Read<typeof picture>;

/** The server's names for the requests. */
const requests = { art: 'Art', col: 'Col', clsa: 'Clsa' } as const satisfies Record<PictureKind, string>;

/** Whether the pictures of a company's articles are downloaded only when they are shown. */
export const arePicturesLater = async (db: Sql, company: number): Promise<boolean> => await idExt_getValoreCfgPropByCodice(db, 'IMONL', company) === 'S';

/** Whether the device lacks pictures of a company's articles, because they were downloaded only when they were shown. */
const lacksPictures = (company: number) => stored(`lacksPictures_${company}`, false);

/** Downloads the pictures of a company that have changed since a time, or all. */
export async function syncPictures(db: Sql, company: number, since?: number): Promise<void> {
  const lacks = lacksPictures(company);
  if (await arePicturesLater(db, company)) lacks.value = true;
  else {
    await idCat_getIdImg(db, company, 'art', lacks.value ? undefined : since);
    lacks.value = false;
  }
  for (const kind of ['col', 'clsa'] as const) await idCat_getIdImg(db, company, kind, since);
}

/** Forgets when the pictures were last downloaded for the articles that were shown. */
export async function forgetPictures(db: Sql, company: number): Promise<void> {
  await db.run(sql`UPDATE articoli SET whenlog_img = NULL WHERE id_az_mrv = ${company}`);
}

/** Deletes the pictures of articles that a company no longer has. */
export async function removeOldPictures(db: Sql, company: number): Promise<void> {
  const articles = await db.select<{ code: string }>(sql`SELECT cod_art AS code FROM articoli WHERE id_az_mrv = ${company} AND cod_art <> ''`);
  const kept = new Set(articles.map(({ code }) => pictureFolder('art', company, code)));
  const all = pictureFolder('art', company);
  const isOld = (folder: string): boolean => folder !== all && !kept.has(folder);
  for (const { name, folder } of await dataFolder.list(all)) if (folder && isOld(`${all}/${name}`)) await dataFolder.remove(`${all}/${name}`);
  giveUpPictures(all, (path) => isOld(path.slice(0, path.lastIndexOf('/'))));
}

async function idCat_getIdImg(db: Sql, company: number, kind: PictureKind, since?: number): Promise<void> {
  const ask = <T>(payload: object, reader: Reader<readonly T[]>): Promise<readonly T[]> =>
    step('IMG 0', listFromServer(db, 'res/mobile/RestMobile/getImg', { aziende: companySince(company, since), ...payload }, 'idImg', reader));
  const changed = await ask({ opec: `idImg${requests[kind]}` }, listOf(recordOf({ idm: needed(asCode) }), 'idm'));
  const pictures: Picture[] = [];
  await inBlocks({
    label: 'mob.Load_ScaricoImg', items: changed, size: 200,
    ask: (ids) => ask({ opec: `img${requests[kind]}`, ids: ids.map(({ idm }) => `|${idm}`).join('') }, pictureList),
    async store(records) { pictures.push(...records); },
  });
  await downloadPictures(db, company, pictures, kind);
}

/** Stores pictures that the server has listed, and deletes those that it has marked as deleted. A file that it doesn't have stops nobody else. */
export async function downloadPictures(db: Sql, company: number, pictures: readonly Picture[], kind: PictureKind = 'art'): Promise<void> {
  await step('IMG 1', downloadPictureFiles({
    label: 'mob.Load_ScaricoImg', folder: pictureFolder(kind, company),
    pictures: pictures.filter(({ link, tp_mod }) => link || tp_mod === 'C').map(({ codart, nome, link = '', ext, tp_mod }) =>
      ({ path: `${pictureFolder(kind, company, codart)}/${pictureName(nome)}`, link: tp_mod === 'C' ? '' : fitted(link, ext) })),
  }));
  if (kind === 'art') await idCat_rigeneraImgDefault(db, company, pictures);
}

/** Makes the default picture of each article its main picture, unless the server sends main pictures. */
async function idCat_rigeneraImgDefault(db: Sql, company: number, pictures: readonly Picture[]): Promise<void> {
  if (!['', 'N'].includes(await idExt_getValoreCfgPropByCodice(db, 'IMART', company))) return;
  const defaults = new Map(pictures.flatMap(({ codart, def }) => (codart && def ? [[codart, def]] : [])));
  for (const [article, name] of defaults) {
    const main = mainPicture(company, article);
    await dataFolder.copy(`${pictureFolder('art', company, article)}/${pictureName(name)}`, main).catch(console.warn); // the server may not have it
    await renewAddress(main);
  }
}
