// Orders that were sent before. An answer may have been lost, and the office may have taken an order to the ERP: it must not be sent again then.
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { isInErp } from '../rules/document.ts';
import { isUnanswered } from '../storage/unanswered.ts';
import { subjectOf } from '../surroundings.ts';
import { downloadOfSubject } from './download.ts';

/** Whether the server may have an order that is not in the ERP yet, as far as the device knows. */
export const mayBeOnServer = (document: DocumentiRow): boolean => !isInErp(document) && (Boolean(document.id_mrv) || isUnanswered(document));

/** Asks the server what has become of such an order. It gets the ids that it has there. */
export async function recogniseSent(db: Sql, document: DocumentiRow): Promise<void> {
  if (mayBeOnServer(document)) await downloadOfSubject(db, document.id_ditta!, subjectOf(document));
}
