// Orders that were sent without an answer: the server may have them all the same.
import { isAnswer, triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { isInErp } from '../rules/document.ts';
import type { DocumentRecord } from './record.ts';

/** They are noted with the `whenlog` of the server's copy, and apart from `tentato_invio`, the wish to send an order again, because each change takes that back. */
export const triedOrders = triedRows<SentRow>('documenti');

/** Whether the server may have an order whose id there is not known. */
export const isUnanswered = (document: DocumentiRow): boolean =>
  !document.id_mrv && !isInErp(document) && (document.tentato_invio === 'S' || triedOrders.has(document.id_app));

/**
 * Whether the server's copy is the missing answer to an order: it has changed since the order was sent, and the order has not. Nobody knows whether a change
 * has come before the office took the order to the ERP.
 */
export function isMissingAnswer({ id_app, whenlog }: DocumentiRow, copy: DocumentRecord): boolean {
  const attempt = triedOrders.attempt(id_app);
  return isAnswer(attempt, whenlog, copy.whenlog ?? null) && (attempt!.before === undefined || !copy.id_doc_erp);
}

/** The condition for a document that the user has not changed since it was read. */
export const isUnchanged = ({ id_app, whenlog }: Pick<DocumentiRow, 'id_app' | 'whenlog'>): Query => sql`id_app = ${id_app} AND whenlog IS ${whenlog}`;
