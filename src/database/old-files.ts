// Reads files of older versions, whose data is now in tables.
import { dataFolder, type FileError } from '#device/files.ts';
import { idExt_readFileJson } from '#device/json-files.ts';

export type Json = Readonly<Record<string, any>>;

/** The records of a member that holds one record or a list of them. If it is missing, there are none. */
export function recordsIn(member: unknown): Json[] {
  const records = [member ?? []].flat();
  if (!records.every((record) => typeof record === 'object' && record)) throw new TypeError('Only records are expected here');
  return records as Json[];
}

async function readRecord(path: string): Promise<Json> {
  const content = await idExt_readFileJson<unknown>(path);
  if (typeof content !== 'object' || !content || Array.isArray(content)) throw new TypeError('A record is expected here');
  return content;
}

/** Whether a file could be read but has an unexpected content. */
const isStrange = (error: unknown): boolean => error instanceof TypeError || (error as FileError).cause instanceof SyntaxError;

/** Reads an old file. If its content is not a record, the result is empty. */
export const readOldFile = (path: string): Promise<Json> => readRecord(path).catch((error) => {
  if (isStrange(error)) return {};
  throw error;
});

interface Move<Row> {
  readonly folder: string;
  /** The names of the files. Without them all files of the folder are moved. */
  readonly files?: readonly string[];
  /** Turns the content of a file into rows. */
  readonly rows: (content: Json, name: string) => readonly Row[];
  readonly store: (rows: readonly Row[]) => Promise<unknown>;
  /** Whether the files are still needed. */
  readonly keep?: boolean;
}
const BLOCK = 500;

/** Stores the content of files in the database, and deletes the files. One with an unexpected content stays, without stopping the others. */
export async function moveOldFiles<Row>({ folder, files, rows, store, keep = false }: Move<Row>): Promise<void> {
  const names = files ?? (await dataFolder.list(folder)).map(({ name }) => name);
  const strange = new Set<string>();
  const read = async (name: string): Promise<readonly Row[]> => {
    try {
      return rows(await readRecord(`${folder}/${name}`), name);
    } catch (error) {
      if (!isStrange(error)) throw error;
      console.warn(`${folder}/${name} stays: ${(error as Error).message}`);
      strange.add(name);
      return [];
    }
  };
  for (let at = 0; at < names.length; at += BLOCK) await store((await Promise.all(names.slice(at, at + BLOCK).map(read))).flat());
  if (keep) return;
  if (!files && strange.size === 0) await dataFolder.remove(folder); // in one call, because there may be fifty thousand files
  else for (const name of names) if (!strange.has(name)) await dataFolder.remove(`${folder}/${name}`);
}
