// The notes of a document, which are in a file of their own.
import { dataFolder } from '#device/files.ts';
import { idExt_readFileJson, idOrdWriteJSON } from '#device/json-files.ts';
import type { Note } from '../note.ts';

const folder = 'Ordini/Note';

export const writeNotes = (document: number, note: readonly Note[]): Promise<void> => idOrdWriteJSON(folder, String(document), { note });

/** Older versions stored the bare list for documents that they had downloaded. */
export async function readNotes(document: number): Promise<readonly Note[]> {
  const content = await idExt_readFileJson<{ note?: Note[] } | Note[]>(`${folder}/${document}.json`).catch(() => []);
  return Array.isArray(content) ? content : content.note ?? [];
}

/** The file in `dataFolder`. */
export const notesOf = (document: number): string => `${folder}/${document}.json`;

export const removeNotes = (document: number): Promise<void> => dataFolder.remove(notesOf(document));
