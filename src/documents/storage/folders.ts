// The folders with the files of a document.
import { safeName } from '#base/safe-name.ts';
import { firstNumber } from '#core/server/tokens.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { documentsFolder } from '#device/files.ts';
import { seasonsOf } from '../configuration.ts';

/** The columns that the folders are named after. */
export const naming = ['id_ditta', 'cod_doc', 'nr_doc_web', 'id_doc_erp', 'id_ese_stag', 'id_mob_crea'] as const;
export type Named = Pick<DocumentiRow, typeof naming[number]>;

/** Paths in `documentsFolder`. */
export interface DocumentFolders {
  /** The printed and signed PDFs. */
  readonly prints: string;
  /** The attachments that have to be sent. No two of them ever have the same name. */
  readonly waiting: string;
}

/**
 * Two devices can give the same number, and so can this one after it has got another number itself. So all documents but its first ones have the device in the
 * names of their folders. Those of the ERP have no number of the app.
 */
function numberOf({ nr_doc_web, id_doc_erp, id_mob_crea }: Named): string {
  if (!nr_doc_web) return `ERP-${id_doc_erp}`;
  return id_mob_crea && String(id_mob_crea) !== firstNumber.value ? `${nr_doc_web}-${id_mob_crea}` : String(nr_doc_web);
}

/** Finds the folders of a document. They are created with their first file. */
export async function documentFolder(document: Named): Promise<DocumentFolders> {
  const { id_ditta, cod_doc, id_ese_stag } = document;
  const seasons = await seasonsOf(id_ditta!);
  const season = seasons.find(({ ide }) => ide === id_ese_stag)?.idi ?? id_ese_stag;
  const name = [cod_doc, numberOf(document), season, id_ditta].map((part) => safeName(String(part ?? ''))).join('_');
  return { prints: `Veprado/DOC_${name}`, waiting: `Veprado/DOC_OFFLINE_${name}` };
}

/** The path of an attachment that waits. Older versions stored its whole address: "file:///storage/emulated/0/Documents/Veprado/…". */
export const placeOf = (path: string): string => (path.startsWith('file:') ? decodeURIComponent(path.slice(path.indexOf('Veprado/'))) : path);

export interface CopiedFile { readonly from: string; readonly to: string }

/** Copies all files of some folders to others. */
export async function copyFolders(from: DocumentFolders, to: DocumentFolders): Promise<CopiedFile[]> {
  const lists = (['prints', 'waiting'] as const).map(async (kind) =>
    (await documentsFolder.list(from[kind])).map(({ name }) => ({ from: `${from[kind]}/${name}`, to: `${to[kind]}/${name}` })));
  const files = (await Promise.all(lists)).flat();
  for (const file of files) await documentsFolder.copy(file.from, file.to);
  return files;
}
