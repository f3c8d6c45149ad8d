// Reference data that the server sent, one JSON file each.
import { dataFolder, FileError } from './files.ts';

/** Writes a text as it is, or anything else as JSON, to a file of that name and the extension .json. */
export const idOrdWriteJSON = (folder: string, name: string, content: unknown): Promise<void> =>
  dataFolder.write(`${folder}/${name}.json`, typeof content === 'string' ? content : JSON.stringify(content));

/** What a JSON file holds. */
export async function idExt_readFileJson<T>(path: string): Promise<T> {
  const text = await dataFolder.readText(path);
  try {
    return JSON.parse(text.replace(/'(infocomm?)'/, '"$1"')) as T; // as older versions wrote it
  } catch (error) {
    throw new FileError('NOT_READABLE_ERR', path, { cause: error });
  }
}
