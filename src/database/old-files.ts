// Files in which older versions kept what is in tables now.
import { dataFolder, type FileError } from '#device/files.ts';
import { idExt_readFileJson } from '#device/json-files.ts';

export type Json = Readonly<Record<string, any>>;

/** The records of a member that holds one or a list of them; none when it is missing. */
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

/** Whether a file could be read, but not understood. */
const isStrange = (error: unknown): boolean => error instanceof TypeError || (error as FileError).cause instanceof SyntaxError;

/** What a file holds; nothing when it is broken or holds anything else than a record. */
export const readOldFile = (path: string): Promise<Json> => readRecord(path).catch((error) => {
  if (isStrange(error)) return {};
  throw error;
});

interface Move<Row> {
  readonly folder: string;
  /** The names of the files; without them it is the whole folder. */
  readonly files?: readonly string[];
  /** What a file gives. */
  readonly rows: (content: Json, name: string) => readonly Row[];
  readonly store: (rows: readonly Row[]) => Promise<unknown>;
  /** Whether the files are still needed. */
  readonly keep?: boolean;
}
const BLOCK = 500;

/** Stores what files hold, then removes them. A file that holds something unexpected stays, and the others are moved all the same. */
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
  if (!files && strange.size === 0) await dataFolder.remove(folder); // in one go: there may be fifty thousand
  else for (const name of names) if (!strange.has(name)) await dataFolder.remove(`${folder}/${name}`);
}
