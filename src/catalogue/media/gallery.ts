// The pictures, films and views from all sides that there are of an article.
import { mainPicture, pictureFolder } from '#articles/pictures/files.ts';
import { idArt_syncGalleriaImg } from '#articles/pictures/online.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { isAttivoIMART } from '#core/company/modules.ts';
import type { Sql } from '#database/database.ts';
import { cacheFolder, dataFolder, FileError } from '#device/files.ts';
import { zipUnzip_unzippa } from '#device/zip.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { leavable } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';

/** One page of a gallery. */
export interface Medium {
  readonly kind: 'picture' | 'video' | 'sequence';
  readonly url: string | undefined;
  readonly caption: string;
  /** The addresses of the pictures that a view from all sides consists of. */
  readonly frames?: readonly string[];
}

type Shown = Pick<PricedArticle, 'id_articolo' | 'cod_art' | 'descr_art' | 'id_az_mrv'>;

/** Shows everything that there is of an article. */
export async function openGallery(db: Sql, article: Shown): Promise<void> {
  if (setting('IMONL') === 'S') await leavable(() => idArt_syncGalleriaImg(db, article.id_articolo, article.cod_art ?? '')).catch(() => {}); // whoever doesn't wait sees what is there
  const media = await mediaOf(article);
  try {
    if (media.length > 0) await open('idArtDetailGallery', { title: article.descr_art ?? '', media });
    else void idS_mostraMessaggio(text('mob.G_NoData'));
  } finally {
    for (const { url = '', frames = [] } of media) [url, ...frames].forEach((address) => URL.revokeObjectURL(address));
  }
}

/** The files of an article by their names. */
async function mediaOf({ cod_art, id_az_mrv }: Shown): Promise<Medium[]> {
  const [folder, main] = [pictureFolder('art', id_az_mrv!, cod_art), mainPicture(id_az_mrv!, cod_art ?? '')];
  const files = (await dataFolder.list(folder)).filter(({ name }) => isAttivoIMART() || `${folder}/${name}` !== main);
  const names = files.map(({ name }) => name).sort();
  if (names.some((name) => kindOf(name) === 'sequence')) await cacheFolder.remove(unpacked);
  const media: Medium[] = [];
  for (const name of names) media.push(await mediumOf(`${folder}/${name}`, name, `Cod. ${cod_art}`)); // one after the other, because they may be large
  return media;
}

const unpacked = 'tmp360';

const kindOf = (name: string): Medium['kind'] => (name.endsWith('.seq') ? 'sequence' : name.endsWith('.mp4') ? 'video' : 'picture');

async function mediumOf(path: string, name: string, code: string): Promise<Medium> {
  const kind = kindOf(name);
  if (kind === 'sequence') {
    const frames = await framesOf(path, `${unpacked}/${name}`);
    return { kind, url: frames[0], frames, caption: text('mob.Doc_PremiPerVisualizzare') };
  }
  return { kind, url: await dataFolder.url(path), caption: kind === 'video' ? text('mob.Doc_PremiPerAvviareVideo') : code };
}

/** Unpacks the frames of a view. */
async function framesOf(archive: string, folder: string): Promise<string[]> {
  await zipUnzip_unzippa({ folder: dataFolder, path: archive }, { folder: cacheFolder, path: folder }).catch(inaccessible);
  const names = (await cacheFolder.list(folder)).filter((entry) => !entry.folder).map(({ name }) => name).sort();
  return Promise.all(names.map((name) => cacheFolder.url(`${folder}/${name}`)));
}

function inaccessible(error: Error): never {
  const code = error instanceof FileError ? `${error.name === 'NOT_FOUND_ERR' ? 2 : 1} - ${error.code}` : '3 - Z';
  throw new Failure(`${text('mob.G_ImpossibileAccedereAlFile')}\n(CODE ${code})`, { cause: error });
}
