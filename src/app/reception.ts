// The server's reception page. The app shows it in a frame, or over itself where it would lose the user's login in a frame.
import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { all_downloadFile, fileAt } from '#core/server/download.ts';
import { idExt_getCredenzialiPaginaEsternaMrv } from '#core/server/pages.ts';
import { address } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { keepsCookies, openInApp, openInBrowser, setCookie } from '#device/browser.ts';
import { cacheFolder } from '#device/files.ts';
import { getDeviceTypeAndOs } from '#device/identity.ts';
import { all_apriFile } from '#device/open-file.ts';
import { leavable } from '#ui/mask.ts';

/** "name=value": a cookie by which the server knows the app. */
const marker = String(import.meta.env.VITE_RECEPTION_COOKIE ?? '');

/** Only pages from this address may ask the app to open something. */
export const serverOrigin = (): string => new URL(address.value).origin;

export const isFramed = (): boolean => keepsCookies(address.value);

/** The address of the page with the user's credentials. It must never be logged. Only in a frame the page can ask the app to open something. */
export async function receptionAddress(db: Sql): Promise<string> {
  const credentials = await leavable(() => idExt_getCredenzialiPaginaEsternaMrv(db));
  const page = `${address.value}merovan/Login!appCall.action?extId=appAccoglienza&${credentials}&navigator=${getDeviceTypeAndOs()}`;
  if (!isFramed()) return page;
  const [name, value = ''] = marker.split('=');
  if (name) await setCookie(serverOrigin(), name, value);
  return `${page}&fromAppSN=S`;
}

/** Opens what the page asks for: a file in the app for its type, and a web page in the browser ("_system") or over the app. */
export async function openFromPage(url: string, windowName = '_system'): Promise<void> {
  const file = await leavable(() => fileAt(url).catch(() => undefined));
  if (!file || ['', 'text/html'].includes(file.type)) return windowName === '_system' ? openInBrowser(url) : openInApp(url);
  await leavable(() => all_downloadFile(cacheFolder, file.name, url)).catch(worded((reason) => `${text('mob.G_ImpossibileCaricareDati')}(4 - ${reason})`));
  await all_apriFile(await cacheFolder.url(file.name), file.type, file.name).catch(console.warn);
}
