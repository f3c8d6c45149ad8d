// Downloads single pictures.
import type { TextKey } from '#base/texts.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { idCat_download } from '#core/server/download.ts';
import { address, ServerError } from '#core/server/request.ts';
import { FileError } from '#device/files.ts';
import { renewAddress } from './address.ts';

const ATTEMPTS = 4;

/**
 * Downloads a picture into a file. The link is relative to the server's address. If the server has no such file, the old one stays, and the result is false:
 * it would not help to try again. If the connection fails, it does.
 */
export async function idCat_downloadImg(path: string, link: string): Promise<boolean> {
  for (let attempt = 1; ; attempt++) {
    try {
      await idCat_download(address.value + link, path);
      await renewAddress(path);
      return true;
    } catch (error) {
      const { cause } = error as Error;
      if (cause instanceof ServerError && cause.status < 502) { // from 502 to 504 the server can't be reached
        console.warn(path, cause.message);
        return false;
      }
      if (cause instanceof FileError || attempt === ATTEMPTS) throw cause;
    }
  }
}

const scalable = ['jpg', 'jpeg', 'png', 'gif'];

/** The link of a picture in a size that fits the screen. `around` is the height that the screen needs for other things. Films stay as they are. */
export function fitted(link: string, extension?: string | null, around = 100): string {
  const sides = [Math.trunc(screen.width / 100 * 80), Math.trunc(screen.height / 100 * 85 - around)];
  return scalable.includes(extension || 'jpg') ? `${link}XY${Math.max(...sides)};${Math.min(...sides)}` : link;
}

/** Handles pictures a few at a time, and shows the progress. */
export const eachPicture = <T>(label: TextKey, pictures: readonly T[], handle: (picture: T) => Promise<unknown>): Promise<void> =>
  inBlocks({ label, items: pictures, size: 1, atOnce: 6, ask: ([picture]) => handle(picture!), async store() {} });
