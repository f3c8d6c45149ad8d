import { Camera, EncodingType } from '@capacitor/camera';
import { Filesystem } from '@capacitor/filesystem';
import { fromBase64 } from '#base/base64.ts';
import { cacheFolder } from './files.ts';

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
  const picture = await taken.catch((error: Error) => { if (!/cancel/i.test(error.message)) throw error; });
  if (!picture) return undefined;
  const content = picture.uri ? (await Filesystem.readFile({ path: picture.uri })).data as string : picture.thumbnail!; // in a browser it is the whole picture
  const path = `${Date.now()}.${picture.metadata?.format.replace('jpeg', 'jpg') ?? 'jpg'}`;
  await cacheFolder.write(path, fromBase64(content));
  return path;
}
