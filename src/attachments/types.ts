// The types of attachments, each with the kinds of files that it allows.
import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import type { AllegatoTipoRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { extensionsOf } from './rules/limits.ts';

/** What attachments can belong to: documents, events of the calendar, cases and their steps, questionnaires, articles. */
export type AttachmentArea = 'DOCUM' | 'EVENTO' | 'PRA_T' | 'PRA_R' | 'QUEST' | 'ARTICOLO';

export interface TypeFilter {
  /** The code of the document that the attachment is for. Without it the types that belong to certain documents are left out. */
  readonly codDoc?: string;
  /** Only types that allow one of these extensions. */
  readonly extensions?: readonly string[];
}

/** The types of an area. With `onlyUploadable`, only those of which the device may send files. */
export async function all_getTipiAllPerArea(db: Sql, area: AttachmentArea, { onlyUploadable = false, ...filter }: TypeFilter & { onlyUploadable?: boolean } = {}): Promise<AllegatoTipoRow[]> {
  const types = await db.select<AllegatoTipoRow>(sql`SELECT * FROM allegato_tipo WHERE area_allegato = ${area} ${onlyUploadable ? sql`AND sn_upload = 'S'` : sql``}`)
    .catch(worded((reason) => `${text('mob.Qst_ErroreEstrazioneAreeAll')} : ${reason}`));
  return all_filtraArrayTipiAllegato(types, filter);
}

/** Leaves out the types that belong to other documents, or allow none of the given extensions. */
export const all_filtraArrayTipiAllegato = <T extends Pick<AllegatoTipoRow, 'filtro' | 'estensioni'>>(types: readonly T[], { codDoc = '', extensions = [] }: TypeFilter): T[] =>
  types.filter(({ filtro, estensioni }) =>
    isFor(filtro, codDoc) && (extensions.length === 0 || !estensioni || extensionsOf({ estensioni }).some((allowed) => extensions.includes(allowed))));

/** Whether a type belongs to a document. Its filter lists the codes of documents; without one it belongs to all. */
export const isFor = (filter: string | null, codDoc: string): boolean => !filter || filter.split(',').includes(codDoc);
