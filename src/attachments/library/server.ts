// The library of the back office: documentation and messages.
import { step } from '#base/failure.ts';
import { getIdDitta } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { openComTComR, openDocByIdLg } from '#core/server/pages.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { withHeadings, type Heading, type Place } from './rules/headings.ts';
import type { FilterNode } from './rules/tree.ts';

export interface DocEntry extends Place {
  readonly titolo: string;
  readonly id_lg_base: string;
  /** The languages in which it can be read. */
  readonly id_lg: readonly string[];
  readonly id_doc_t: number;
  readonly id_area: number;
  readonly idTipologia: number;
  /** The ids of a message. */
  readonly idComT?: number | null;
  readonly idComR?: number | null;
}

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

interface Reply { readonly docz: readonly DocEntry[]; readonly filtrone: readonly FilterNode[]; readonly filt_key: readonly FilterNode[] }

/** Reads the publications, and what they can be searched by. */
export const caricaDocz = (db: Sql, filter?: LibraryFilter): Promise<Library> => step('DOCZ', (async () => {
  const payload = { aziende: String(getIdDitta()), area: '_DOCZ', filtri: true, ...filter };
  const { docz, filtrone = [], filt_key = [] } = await callServer<Reply>(db, 'res/mobile/Documentaz/getDocumentazT', payload, 'docz_t');
  if (!docz) throw unanswered();
  return { entries: withHeadings(docz), categories: filtrone, keywords: filt_key };
})());

/** Opens a publication in the browser, in its own language or another one. */
export const openEntry = (db: Sql, { id_doc_t, id_area, id_lg_base, idTipologia, idComT, idComR }: DocEntry, language?: string): Promise<void> =>
  (idComT && idComR && !language
    ? openComTComR(db, idComT, idComR)
    : openDocByIdLg(db, { id: id_doc_t, area: id_area, language: language ?? id_lg_base, typology: idTipologia }));
