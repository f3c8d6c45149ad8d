import type { IndirizziMailDocRow, MailDocRow } from '#database/rows.ts';

/** A mail with a document. The server sends it, and its text comes from a template there. */
export interface DocumentMail extends MailDocRow {
  /** Where it goes: first those of the kind "TO", then "CC" and "CCN". */
  readonly indirizzi?: readonly IndirizziMailDocRow[];
}

/** A mail as the server has recorded it. What is empty can be missing. */
export interface RecordedMail {
  readonly mail_data?: string | null;
  readonly mail_da?: string | null;
  readonly mail_a?: string | null;
  readonly mail_cc?: string | null;
  readonly mail_ccn?: string | null;
  readonly mail_subj?: string | null;
  /** HTML from anybody, so it is shown without scripts and forms. */
  readonly mail_body?: string | null;
  readonly allegati?: readonly { readonly nome: string; readonly url: string; readonly mime_type?: string | undefined }[] | null;
}
