// Downloads files and pages without the user's token.
import { Failure } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import { text } from '#base/texts.ts';
import { dataFolder, type FileError, type Folder } from '#device/files.ts';
import { getOsType } from '#device/identity.ts';
import { answerTo, ServerError } from './request.ts';

/** Downloads a file from an address. The old file stays until the new one is complete. */
export async function all_downloadFile(folder: Folder, path: string, url: string): Promise<void> {
  const content = await contentAt(url)
    .catch((error: Error) => { throw new Failure(`3 - ${error instanceof ServerError ? error.status : 0} - ${error.message}`, { cause: error }); });
  await folder.write(path, content).catch((error: FileError) => { throw new Failure(`0  - ${error.code}`, { cause: error }); });
}

/** The content of the file at an address. */
export const contentAt = async (url: string): Promise<Blob> => contentOf(await fetched(url));

/** The content of a file. An iPhone can take the part that has arrived for the whole; a browser says so itself. */
async function contentOf(response: Response): Promise<Blob> {
  const [content, { headers }] = [await response.blob(), response];
  const isPart = getOsType() && !headers.has('content-encoding') && content.size < Number(headers.get('content-length'));
  if (isPart) throw new Error(text('mob.G_ErroreSconosciuto'));
  return content;
}

/** Downloads a file from an address into the app's data: "Cataloghi/7/7.pdf". */
export const idCat_download = (url: string, path: string): Promise<void> => all_downloadFile(dataFolder, path, url);

/** Asks for the type of the file at an address, and for its name. */
export async function fileAt(url: string): Promise<{ type: string; name: string }> {
  const { headers } = await fetched(url, 'HEAD');
  const [type = ''] = (headers.get('content-type') ?? '').split(';');
  const [, name = 'tmpfile'] = /filename\s*=\s*"([^"]+)"/i.exec(headers.get('content-disposition') ?? '') ?? [];
  return { type: type.trim(), name: safeName(name) };
}

/** The text of a web page. */
export const pageAt = async (url: string): Promise<string> => (await fetched(url)).text();

async function fetched(url: string, method = 'GET'): Promise<Response> {
  const response = await answerTo(new URL(url).href, { method });
  if (!response.ok) throw new ServerError(response.statusText || String(response.status), response);
  return response;
}
