// Lists that the server has sent, each in a JSON file.
import { dataFolder, FileError } from './files.ts';

/** Writes a file with the extension .json. A text is written as it is, any other value as JSON. */
export const idOrdWriteJSON = (folder: string, name: string, content: unknown): Promise<void> =>
  dataFolder.write(`${folder}/${name}.json`, typeof content === 'string' ? content : JSON.stringify(content));

/** Reads a JSON file. */
export async function idExt_readFileJson<T>(path: string): Promise<T> {
  const text = await dataFolder.readText(path);
  try {
    return JSON.parse(text.replace(/'(infocomm?)'/, '"$1"')) as T; // older versions wrote single quotes here
  } catch (error) {
    throw new FileError('NOT_READABLE_ERR', path, { cause: error });
  }
}
