// The types of attachments, each with the kinds of files that it allows.
import { worded } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { asFlag, asNumber, asText, listOf, recordOf, type Read } from '#base/reading.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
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

interface Wanted extends TypeFilter {
  readonly company: number;
  /** Only types of which the device may send files. */
  readonly onlyUploadable?: boolean;
}

/**
 * What each company got last for an area, by its id. The table names no company: it has the types of all of them, for their names. Under 0 is what an older
 * version of the app has left there. This counts for companies that were not synchronised since.
 */
const typesByCompany = (area: AttachmentArea) => stored<Readonly<Record<number, readonly AllegatoTipoRow[]>>>(`attachmentTypes_${area}`, {});

const typesInTable = (db: Sql, area: AttachmentArea): Promise<AllegatoTipoRow[]> => db.select(sql`SELECT * FROM allegato_tipo WHERE area_allegato = ${area} ORDER BY rowid`);

/** Whether the server has told which types a company has for an area. */
export const areTypesKnown = (area: AttachmentArea, company: number): boolean => company in typesByCompany(area).value;

/** The types that a company has for an area. */
export async function all_getTipiAllPerArea(db: Sql, area: AttachmentArea, { company, onlyUploadable = false, ...filter }: Wanted): Promise<AllegatoTipoRow[]> {
  const { [company]: own, 0: former } = typesByCompany(area).value;
  const types = own ?? former ?? await typesInTable(db, area).catch(worded((reason) => `${text('mob.Qst_ErroreEstrazioneAreeAll')} : ${reason}`));
  return all_filtraArrayTipiAllegato(types.filter(({ sn_upload }) => !onlyUploadable || sn_upload === 'S'), filter);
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

/** Replaces the types that a company has for an area. The table is only written if something has changed. */
export async function storeTypes(db: Sql, area: AttachmentArea, company: number, types: readonly TypeRecord[]): Promise<void> {
  const known = await typesInTable(db, area);
  const byCompany = typesByCompany(area);
  byCompany.value = { 0: known, ...byCompany.value, [company]: typeRows(area, types) };
  const rows = lastOfEach(Object.values(byCompany.value).flat(), ({ id_tipo_allegato }) => id_tipo_allegato);
  if (JSON.stringify(known) === JSON.stringify(rows)) return;
  await db.transaction(async (db) => {
    await db.run(sql`DELETE FROM allegato_tipo WHERE area_allegato = ${area}`);
    await insert(db, 'allegato_tipo', rows);
  });
}
