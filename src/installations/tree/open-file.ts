import { worded } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import { text } from '#base/texts.ts';
import { all_downloadFile } from '#core/server/download.ts';
import { address } from '#core/server/request.ts';
import { cacheFolder } from '#device/files.ts';
import { all_apriFile } from '#device/open-file.ts';
import type { InstallationFile } from './node.ts';

/** Downloads a file of an installation, and opens it in another app. */
export async function openFile({ name, path, mime_type }: InstallationFile): Promise<void> {
  const file = safeName(name ?? '');
  await all_downloadFile(cacheFolder, file, address.value + path).catch(worded((reason) => `${text('mob.G_DownloadFallito')} (${reason})`));
  await all_apriFile(await cacheFolder.url(file), mime_type ?? '', file);
}
