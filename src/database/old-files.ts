// Files in which older versions kept what is in tables now.
import type { FileError } from '#device/files.ts';
import { idExt_readFileJson } from '#device/json-files.ts';

export type Json = Readonly<Record<string, any>>;

/** What a file holds; nothing when it is broken. */
export const readOldFile = (path: string): Promise<Json> => idExt_readFileJson<Json>(path).catch((error: FileError) => {
  if (error.cause instanceof SyntaxError) return {};
  throw error;
});
