// The types of attachments, each with the kinds of files that it allows.
import { worded } from '#base/failure.ts';
import { asFlag, asNumber, asText, listOf, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { AllegatoTipoRow } from '#database/rows.ts';
import { every, oneOf, sql } from '#database/sql.ts';
import { extensionsOf } from './rules/limits.ts';

/** What attachments can belong to: documents, events of the calendar, cases and their steps, questionnaires, articles. */
export type AttachmentArea = 'DOCUM' | 'EVENTO' | 'PRA_T' | 'PRA_R' | 'QUEST' | 'ARTICOLO';

export interface TypeFilter {
  /** The code of the document that the attachment is for. Without it the types that belong to certain documents are left out. */
  readonly codDoc?: string;
  /** Only types that allow one of these extensions. */
  readonly extensions?: readonly string[];
}

interface RowFilter {
  /** Only types of which the device may send files. */
  readonly onlyUploadable?: boolean;
  /** Only types with these ids. */
  readonly ids?: readonly number[] | undefined;
}

/** The types of an area. */
export async function all_getTipiAllPerArea(db: Sql, area: AttachmentArea, { onlyUploadable = false, ids, ...filter }: TypeFilter & RowFilter = {}): Promise<AllegatoTipoRow[]> {
  const conditions = every([sql`area_allegato = ${area}`, onlyUploadable && sql`sn_upload = 'S'`, ids && sql`id_tipo_allegato IN ${oneOf(ids)}`]);
  const types = await db.select<AllegatoTipoRow>(sql`SELECT * FROM allegato_tipo WHERE ${conditions}`)
    .catch(worded((reason) => `${text('mob.Qst_ErroreEstrazioneAreeAll')} : ${reason}`));
  return all_filtraArrayTipiAllegato(types, filter);
}

/** Leaves out the types that belong to other documents, or allow none of the given extensions. */
export const all_filtraArrayTipiAllegato = <T extends Pick<AllegatoTipoRow, 'filtro' | 'estensioni'>>(types: readonly T[], { codDoc = '', extensions = [] }: TypeFilter): T[] =>
  types.filter(({ filtro, estensioni }) =>
    isFor(filtro, codDoc) && (extensions.length === 0 || !estensioni || extensionsOf({ estensioni }).some((allowed) => extensions.includes(allowed))));

interface Printed { readonly aree_all: readonly AllegatoTipoRow[]; readonly appdf: string; readonly cod_doc: string }

/** The types that the signed PDFs of a document can become. Those that the device prints can become each one that the document may have. */
export const pdfTypes = ({ aree_all, appdf, cod_doc }: Printed): readonly AllegatoTipoRow[] =>
  (appdf ? aree_all : all_filtraArrayTipiAllegato(aree_all, { codDoc: cod_doc, extensions: ['pdf'] }));

/** Whether a type belongs to a document. Its filter lists the codes of documents; without one it belongs to all. */
export const isFor = (filter: string | null, codDoc: string): boolean => !filter?.trim() || filter.split(',').some((code) => code.trim() === codDoc);

/** A type as the server sends it. Its calls have several names for the id and the description. */
const typeRecord = recordOf({
  id_tipo: asNumber,
  id_tipo_all: asNumber,
  id_allegato_tipo: asNumber,
  desc: asText,
  desc_tp: asText,
  dimmax: asNumber,
  esten: asText,
  ottimizza_img: asFlag,
  sn_upload: asFlag,
  /** The codes of the documents that it is for, separated by commas. */
  filtro: (sent, odd) => asText(sent, odd)?.trim(),
  sn_obbligatorio: asFlag,
});
export type TypeRecord = Read<typeof typeRecord>;
export const typeRecords = listOf(typeRecord, 'id_tipo', 'id_tipo_all', 'id_allegato_tipo');

/** The types as rows of an area. */
export const typeRows = (area: AttachmentArea, types: readonly TypeRecord[]): AllegatoTipoRow[] => types.flatMap((type) => {
  const id_tipo_allegato = type.id_tipo || type.id_tipo_all || type.id_allegato_tipo;
  return id_tipo_allegato ? [{
    id_tipo_allegato, area_allegato: area, descrizione: type.desc_tp ?? type.desc ?? null, dimensione_max: type.dimmax || null, estensioni: type.esten ?? null,
    ottimizza_img: type.ottimizza_img ?? 'N', sn_upload: type.sn_upload ?? 'S', filtro: type.filtro ?? null, sn_obbligatorio: type.sn_obbligatorio ?? 'N',
  }] : [];
});

/** Replaces the types of an area if they have changed. */
export async function storeTypes(db: Sql, area: AttachmentArea, types: readonly TypeRecord[]): Promise<void> {
  const rows = typeRows(area, types);
  const known = await db.select<AllegatoTipoRow>(sql`SELECT * FROM allegato_tipo WHERE area_allegato = ${area} ORDER BY rowid`);
  if (JSON.stringify(known) === JSON.stringify(rows)) return;
  await db.transaction(async (db) => {
    await db.run(sql`DELETE FROM allegato_tipo WHERE area_allegato = ${area}`);
    await insert(db, 'allegato_tipo', rows);
  });
}
