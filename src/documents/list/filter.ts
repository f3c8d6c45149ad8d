// The filters of the lists of documents and of their mails.

/** What is common to both. Empty texts mean any. */
interface Fields {
  readonly code: string;
  readonly number: string;
  /** The name and the code of the customer or prospect. */
  readonly name: string;
  readonly subject: string;
}

export interface DocumentFilter extends Fields {
  readonly stato: '' | 'C' | 'P';
  /** Sent, not sent, or with errors. */
  readonly sent: '' | 'S' | 'N' | 'ERR';
}

export interface MailFilter extends Fields {
  /** "S": mails with documents of the ERP. */
  readonly erp: '' | 'S' | 'N';
  readonly sent: '' | 'OK' | 'N' | 'ERR';
}

const anything: Fields = { code: '', number: '', name: '', subject: '' };
export const anyDocument: DocumentFilter = { ...anything, stato: '', sent: '' };
export const anyMail: MailFilter = { ...anything, erp: '', sent: '' };

/** The number of conditions in a filter. */
export const conditionsIn = (filter: DocumentFilter | MailFilter): number => Object.values(filter).filter((value) => value.trim() !== '').length;
