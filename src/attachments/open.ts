import { worded } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import { text } from '#base/texts.ts';
import { all_downloadFile } from '#core/server/download.ts';
import { cacheFolder } from '#device/files.ts';
import { all_apriFile } from '#device/open-file.ts';

/** Downloads a file from an address, and opens it in another app. */
export async function all_apriAllegato(url: string, name: string, mimeType: string): Promise<void> {
  const file = safeName(name);
  await all_downloadFile(cacheFolder, file, url).catch(worded((reason) => `${text('mob.G_DownloadFallito')} (${reason})`));
  await all_apriFile(await cacheFolder.url(file), mimeType, file);
}
