// The library of the back office: documentation and messages.
import { step } from '#base/failure.ts';
import { asCode, asNumber, asText, listOf, needed, orElse, recordOf, type Read } from '#base/reading.ts';
import { getIdDitta } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { openComTComR, openDocByIdLg } from '#core/server/pages.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { withHeadings, type Heading } from './rules/headings.ts';
import type { FilterNode } from './rules/tree.ts';

const docEntry = recordOf({
  area: asText,
  sot_area: asText,
  sot_sot_area: asText,
  titolo: needed(asText),
  id_lg_base: needed(asCode),
  /** The languages in which it can be read. */
  id_lg: listOf(asCode),
  /** The ids of a document. A message may have none of them. */
  id_doc_t: orElse(asNumber, 0),
  id_area: orElse(asNumber, 0),
  idTipologia: asNumber,
  /** The ids of a message. */
  idComT: asNumber,
  idComR: asNumber,
});
export type DocEntry = Read<typeof docEntry>;

const nodes = listOf(recordOf({
  id_filtro: needed(asNumber), padre: asNumber, livello: orElse(asNumber, 0), desc: needed(asText),
}), 'id_filtro');
const reply = recordOf({ docz: listOf(docEntry, 'id_doc_t', 'idTipologia', 'idComT', 'idComR', 'area', 'sot_area', 'sot_sot_area'), filtrone: nodes, filt_key: nodes });

/** What publications are searched by, as the server wants it. */
export interface LibraryFilter {
  /** The keywords. */
  readonly idKey: readonly number[];
  /** Whether a publication needs all of them. */
  readonly keyInAnd?: true;
  readonly titoloRic?: string;
  /** The category. */
  readonly idAreaFilt?: number;
}

export interface Library {
  readonly entries: (DocEntry & { readonly headings: readonly Heading[] })[];
  readonly categories: readonly FilterNode[];
  readonly keywords: readonly FilterNode[];
}

/** Reads the publications, and what they can be searched by. */
export const caricaDocz = (db: Sql, filter?: LibraryFilter): Promise<Library> => step('DOCZ', (async () => {
  const payload = { aziende: String(getIdDitta()), area: '_DOCZ', filtri: true, ...filter };
  const { docz, filtrone = [], filt_key = [] } = await callServer(db, 'res/mobile/Documentaz/getDocumentazT', payload, 'docz_t', reply);
  if (!docz) throw unanswered();
  return { entries: withHeadings(docz), categories: filtrone, keywords: filt_key };
})());

/** Opens a publication in the browser: a message, or a document in its own language or another one. */
export const openEntry = (db: Sql, { id_doc_t, id_area, id_lg_base, idTipologia, idComT, idComR }: DocEntry, language?: string): Promise<void> =>
  (idComT && idComR && !(language && id_doc_t)
    ? openComTComR(db, idComT, idComR)
    : openDocByIdLg(db, { id: id_doc_t, area: id_area, language: language ?? id_lg_base, typology: idTipologia }));
