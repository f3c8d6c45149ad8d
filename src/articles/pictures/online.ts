// Some companies have the pictures of articles downloaded only when they are shown.
import { computed, type ReadonlySignal } from '@preact/signals-core';
import { among, asCode, asText, listOf, needed, recordOf, type Read, type Reader } from '#base/reading.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { connectionAdvice, unanswered, type ServerError } from '#core/server/request.ts';
import { serverTime } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import type { ArticoliRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { mainPicture, pictureFolder, pictureName } from './files.ts';
import { fitted, idCat_downloadImg, removePicture } from './picture.ts';

const file = {
  /** Is missing if the picture has not changed. */
  link: asText,
  ext: asCode,
};

const mainPictures = listOf(recordOf({
  id_art: needed(asCode),
  /** "C" if the picture was deleted. */
  tp_log: among('I', 'M', 'C'),
  ...file,
}), 'id_art');

const galleryPictures = listOf(recordOf({ nome_fs: needed(asCode), ...file }), 'nome_fs');

/** The ids of the articles whose main picture is on its way. */
export const idArt_loading_img = shared<readonly string[]>([]);

/** Whether that of an article is. Its tile follows this without being drawn again. */
export const isPictureLoading = (article: string): ReadonlySignal<boolean> => computed(() => idArt_loading_img.value.includes(article));

const release = (ids: readonly string[]): void => { idArt_loading_img.value = idArt_loading_img.value.filter((id) => !ids.includes(id)); };

/** Brings the main pictures of some articles of the current company up to date. Failures are only mentioned: the old pictures stay. */
export async function idArt_syncImgPunt(db: Sql, articles: readonly Pick<ArticoliRow, 'id_articolo' | 'cod_art' | 'whenlog_img'>[]): Promise<void> {
  const [company, begun] = [getIdDitta(), Date.now()];
  const asked = new Map(articles.map((article) => [article.id_articolo!, article]));
  idArt_loading_img.value = [...idArt_loading_img.value, ...asked.keys()];
  try {
    const pictures = await ask(db, 'getImmagini', {
      articoli: [...asked].map(([id_art, { whenlog_img }]) => ({ id_art, ...whenlog_img ? { whenlog: whenlog_img } : undefined })),
    }, mainPictures);
    const checked = await Promise.all(pictures.map(async (picture) => {
      const [id, article] = [picture.id_art, asked.get(picture.id_art)];
      if (!article) return [];
      const isDone = await replace(mainPicture(company, article.cod_art!), picture).catch(console.warn);
      release([id]);
      const isNew = picture.link || picture.tp_log === 'C' || !article.whenlog_img;
      return isDone && isNew ? id : []; // a new time for the others would only make the list read its articles again
    }));
    await db.run(sql`UPDATE articoli SET whenlog_img = ${serverTime(begun)} WHERE id_az_mrv = ${company} AND id_articolo IN ${oneOf(checked.flat())}`);
  } catch (error) {
    mention('ARIM', error as ServerError);
  } finally {
    release([...asked.keys()]);
  }
}

/** Brings all pictures of an article of the current company up to date. Failures are only mentioned: the gallery opens with what is there. */
export async function idArt_syncGalleriaImg(db: Sql, article: string, code: string): Promise<void> {
  const folder = pictureFolder('art', getIdDitta(), code);
  try {
    const files = await ask(db, 'getImgArticolo', { id_art: article }, galleryPictures);
    await Promise.all(files.map((file) => replace(`${folder}/${pictureName(file.nome_fs)}`, file).catch(console.warn)));
    const kept = [pictureName(code), ...files.map(({ nome_fs }) => pictureName(nome_fs))];
    for (const { name } of await dataFolder.list(folder)) if (!kept.includes(name)) await removePicture(`${folder}/${name}`);
  } catch (error) {
    mention('GAL', error as ServerError);
  }
}

async function ask<T>(db: Sql, call: string, payload: object, list: Reader<readonly T[]>): Promise<readonly T[]> {
  const path = `res/mobile/Articoli/${call}`;
  const { risultato } = await callServer(db, path, { aziende: getIdDitta(), id_ute: setting('id_utente'), ...payload }, 'img', recordOf({ risultato: list }));
  if (!risultato) throw unanswered(); // otherwise the whole gallery would be deleted
  return risultato;
}

/** Replaces or deletes a picture. The result is false if the server doesn't have the new one. */
async function replace(path: string, { link, ext, tp_log }: Partial<Read<typeof mainPictures>[number]>): Promise<boolean> {
  if (tp_log !== 'C') return !link || idCat_downloadImg(path, fitted(link, ext));
  await removePicture(path);
  return true;
}

function mention(tag: string, { status, message }: ServerError): void {
  void idS_mostraMessaggio(status === 0 ? connectionAdvice() : `${text('mob.G_ImpCaricareDatiRiprovare')}\n(${tag} - ${message})`, 10_000);
}
