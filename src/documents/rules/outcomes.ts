// What the user is told after documents were sent.
import { text } from '#base/texts.ts';
import type { DocumentiRow } from '#database/rows.ts';

/** What has become of a document that was sent. */
export interface Outcome {
  readonly document: DocumentiRow;
  /** The errors of the server and of the ERP, or a remark. */
  readonly errors: readonly string[];
  /** Why the server doesn't have all signed PDFs. Empty if it has. */
  readonly files: string;
  /** Whether the document has to be downloaded again. */
  readonly resync: boolean;
  /** Whether the server has deleted it, so that the user has to decide what becomes of it. */
  readonly isDeleted?: boolean;
}

const reasons = ({ errors, files }: Outcome): string[] => [...errors, files].filter(Boolean);

const count = (all: number, what: string, failed: number): string =>
  `${all} ${what}${failed ? `<br>( ${failed} ${text('mob.Doc_ConErrori')} )` : ''}`;

/** The reasons if a single document was sent, otherwise only how many there are. `refused` is the number of those that have failed the checks before. */
export function summaryOf(outcomes: readonly Outcome[], refused: number): string {
  const [only, ...others] = outcomes;
  if (only && others.length + refused === 0) return reasons(only).map((reason) => `- ${reason}`).join('<br>') || text('mob.Doc_InvioCompletato');
  return count(outcomes.length + refused, text('mob.Doc_DocumentiInviati'), refused + outcomes.filter((outcome) => reasons(outcome).length > 0).length);
}

/** How many mails were sent, and how many were not. It is empty if there are none. */
export const mailSummary = (sent: number, failed: number): string => (sent + failed ? count(sent + failed, text(sent + failed === 1 ? 'mob.Doc_MailInviata' : 'mob.Doc_MailInviate'), failed) : '');

/** Asks whether to send the mails of a document. After "no" those of a document in the ERP are lost. */
export const mailQuestion = ({ document }: Outcome): string =>
  text('mob.Doc_ConfermaInvioMail') + (document.id_doc_erp ? ` ( ${text('mob.Doc_avvisoInvioMailDocTrasf')} )` : '');
