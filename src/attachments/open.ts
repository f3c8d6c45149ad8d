import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { all_downloadFile } from '#core/server/download.ts';
import { mimeTypeOf } from '#device/file-types.ts';
import { documentsFolder } from '#device/files.ts';
import { getOsType } from '#device/identity.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { all_apriFile } from '#device/open-file.ts';
import { leavable } from '#ui/mask.ts';
import { fileName } from './rules/limits.ts';

/** Opens a file of the server: on iOS over this app, which can show it there, and elsewhere in another app, which gets the downloaded file. */
export async function all_apriAllegato(url: string, name: string, mimeType: string): Promise<void> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  const file = fileName(name);
  await all_apriFile(getOsType() === 'IOS' ? url : await leavable(() => downloaded(url, `Veprado/${file}`)), mimeType || mimeTypeOf(file) || 'text/xml', file);
}

async function downloaded(url: string, path: string): Promise<string> {
  await all_downloadFile(documentsFolder, path, url).catch(worded((reason) => `${text('mob.G_DownloadFallito')} (5 - ${reason})`));
  return documentsFolder.url(path);
}
