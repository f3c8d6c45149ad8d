// Downloads single pictures.
import { lastOfEach } from '#base/last-of-each.ts';
import { stored } from '#base/shared.ts';
import type { TextKey } from '#base/texts.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { idCat_download } from '#core/server/download.ts';
import { address, ServerError } from '#core/server/request.ts';
import { dataFolder, FileError } from '#device/files.ts';
import { renewAddress } from '#ui/picture-address.ts';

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

export async function removePicture(path: string): Promise<void> {
  await dataFolder.remove(path);
  await renewAddress(path);
}

const scalable = ['jpg', 'jpeg', 'png', 'gif'];

/** The link of a picture in a size that fits the screen. `around` is the height that the screen needs for other things. Films stay as they are. */
export function fitted(link: string, extension?: string | null, around = 100): string {
  const sides = [Math.trunc(screen.width / 100 * 80), Math.trunc(screen.height / 100 * 85 - around)];
  return scalable.includes(extension || 'jpg') ? `${link}XY${Math.max(...sides)};${Math.min(...sides)}` : link;
}

/** A picture to download. Without a link its file is deleted. */
interface Wanted { readonly path: string; readonly link?: string | undefined }

interface Pictures {
  readonly label: TextKey;
  /** The folder that they belong to. */
  readonly folder: string;
  readonly pictures: readonly Wanted[];
  /** Whether these are all pictures of the folder. Others are deleted. */
  readonly all?: boolean;
}

/** The pictures of a folder that the server could not deliver. The next download asks for them again. */
const missed = (folder: string) => stored<readonly Wanted[]>(`missedPictures_${folder}`, []);

/** Gives up those of them that nobody needs any more. */
export function giveUpPictures(folder: string, isOld: (path: string) => boolean): void {
  missed(folder).value = missed(folder).value.filter(({ path }) => !isOld(path));
}

/** Downloads pictures a few at a time, and shows the progress. One that the server can't deliver keeps nobody else waiting. */
export async function downloadPictureFiles({ label, folder, pictures, all = false }: Pictures): Promise<void> {
  const failed: Wanted[] = [];
  const former: readonly Wanted[] = all ? (await dataFolder.list(folder)).map(({ name }) => ({ path: `${folder}/${name}` })) : missed(folder).value;
  await inBlocks({
    label, items: lastOfEach([...former, ...pictures], ({ path }) => path), size: 1, atOnce: 6,
    async ask([picture]) {
      const { path, link } = picture!;
      if (!link) return removePicture(path);
      await idCat_downloadImg(path, link).catch((error: Error) => {
        if (!(error instanceof ServerError)) throw error; // without a connection the others would fail, too
        failed.push(picture!);
      });
    },
    async store() {},
  });
  missed(folder).value = failed;
}
