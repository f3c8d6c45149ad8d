import type { DocumentiRow } from '#database/rows.ts';

interface Numbered {
  /** The code of the season or year. */
  readonly season: string | number | null | undefined;
  readonly number: string | number | null | undefined;
  readonly suffix?: string | null | undefined;
}

/** The number of a document as the company writes it. The format names its parts: "E/N/S" gives 2026/15/B. */
export const documentNumber = ({ season, number, suffix }: Numbered, format: string): string =>
  (format || 'N').split('/').map((part) => ({ E: season, N: number, S: suffix })[part]).filter(Boolean).join('/');

/** How a message names a document: "ORD 15". */
export const shortName = ({ cod_doc, nr_doc_web, nr_doc_erp }: Pick<DocumentiRow, 'cod_doc' | 'nr_doc_web' | 'nr_doc_erp'>): string => `${cod_doc} ${nr_doc_web || nr_doc_erp}`;
