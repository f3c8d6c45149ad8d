// Files in which older versions kept what is in tables now.
import { dataFolder } from '#device/files.ts';

export type Json = Readonly<Record<string, any>>;

/** What a file holds; nothing when it is broken. */
export async function readOldFile(path: string): Promise<Json> {
  const text = await dataFolder.readText(path);
  try {
    return JSON.parse(text.replace("'infocomm'", '"infocomm"')) as Json | null ?? {};
  } catch {
    return {};
  }
}
