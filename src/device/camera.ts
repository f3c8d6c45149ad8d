import { Camera, EncodingType } from '@capacitor/camera';
import { Capacitor } from '@capacitor/core';
import { Filesystem } from '@capacitor/filesystem';
import { fromBase64 } from '#base/base64.ts';
import { cacheFolder } from './files.ts';
import { pickFiles } from './pick-file.ts';

export interface PictureOptions {
  /** 0 to 100. */
  readonly quality: number;
  /** The picture is scaled down to this size. 0 leaves it as it is. */
  readonly width: number;
  readonly height: number;
  readonly correctOrientation: boolean;
  readonly source: 'CAMERA' | 'GALLERY';
  readonly encoding: 'JPEG' | 'PNG';
}

/** Takes a picture, or lets the user choose one. The result is its path in the cache folder, or undefined when the user cancels. */
export async function openCamera({ width, height, source, encoding, ...options }: PictureOptions): Promise<string | undefined> {
  const wanted = { ...options, ...(width && height ? { targetWidth: width, targetHeight: height } : {}), includeMetadata: true };
  const taken = source === 'CAMERA'
    ? Camera.takePhoto({ ...wanted, encodingType: EncodingType[encoding], webUseInput: true })
    : Camera.chooseFromGallery(wanted).then(({ results }) => results[0]);
  const picture = await taken.catch(unlessCancelled);
  if (!picture) return undefined;
  const content = picture.uri ? await contentOf(picture.uri) : fromBase64(picture.thumbnail!); // in a browser it is the whole picture
  const path = `${Date.now()}.${picture.metadata?.format.replace('jpeg', 'jpg') ?? 'jpg'}`;
  await cacheFolder.write(path, content);
  return path;
}

/** Lets the user choose pictures from the gallery. They keep their names. The result is empty when the user cancels. */
export async function choosePictures(most: number): Promise<File[]> {
  if (!Capacitor.isNativePlatform()) return pickFiles('image/*', most > 1); // the plugin forgets the names there
  const chosen = await Camera.chooseFromGallery({ allowMultipleSelection: most > 1, limit: most }).catch(unlessCancelled);
  const pictures: File[] = [];
  for (const { uri = '' } of chosen?.results ?? []) pictures.push(new File([await contentOf(uri)], decodeURIComponent(uri.split('/').at(-1)!)));
  return pictures;
}

const contentOf = async (uri: string): Promise<Uint8Array<ArrayBuffer>> => fromBase64((await Filesystem.readFile({ path: uri })).data as string);

function unlessCancelled(error: Error): undefined {
  if (!/cancel/i.test(error.message)) throw error;
}
