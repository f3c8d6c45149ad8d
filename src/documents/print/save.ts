// What becomes of a printed page: a PDF that is shared, or one that is kept.
import { dateText } from '#base/dates.ts';
import { safeName } from '#base/safe-name.ts';
import { contentAt } from '#core/server/download.ts';
import { cacheFolder, documentsFolder } from '#device/files.ts';
import { shareFile } from '#device/open-file.ts';
import { htmlToPdf } from '#device/print/html-to-pdf.ts';

/** A page, and what is repeated at the top and at the bottom of each sheet. */
interface Page { readonly html: string; readonly header?: string; readonly footer?: string }

/** A name with the present time: "OC-417-23-12-2026_9_05_30". */
export function withTime(name: string, day = dateText(Date.now(), '-')): string {
  const now = new Date();
  const [minutes, seconds] = [now.getMinutes(), now.getSeconds()].map((part) => String(part).padStart(2, '0'));
  return safeName([`${name}-${day}`, now.getHours(), minutes, seconds].join('_'));
}

/** Makes a PDF of a page, and stores it in a folder of `documentsFolder`. Returns its path. */
export async function creaPdfOffline(page: Page, name: string, folder: string): Promise<string> {
  const path = `${folder}/${name}.pdf`;
  await documentsFolder.write(path, await htmlToPdf({ ...page, title: name, load: contentAt }));
  return path;
}

/** Makes a PDF of a page, and hands it to the apps that can send or print it. */
export async function sharePdf(html: string, name: string): Promise<void> {
  const file = `${name}.pdf`;
  await cacheFolder.write(file, await htmlToPdf({ html, title: name, load: contentAt }));
  await shareFile(await cacheFolder.url(file), file);
}
