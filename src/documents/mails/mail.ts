import type { IndirizziMailDocRow, MailDocRow } from '#database/rows.ts';

/** A mail with a document. The server sends it, and its text comes from a template there. */
export interface DocumentMail extends MailDocRow {
  /** Where it goes: first those of the kind "TO", then "CC" and "CCN". */
  readonly indirizzi?: readonly IndirizziMailDocRow[];
  /** The name of its template, if the document in progress has it. */
  readonly template?: string;
}
