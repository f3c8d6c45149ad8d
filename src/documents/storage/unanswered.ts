// Orders that were sent without an answer: the server may have them all the same.
import { triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { isInErp } from '../rules/document.ts';
import type { Content } from './content.ts';

interface SentOrder extends SentRow {
  /** What was sent. Older versions of the app didn't note it. */
  readonly content?: Content;
  /** The prospect that it was for. The server may still list it with him when he has become a customer. */
  readonly prospect?: number | null;
}

/** This is not `tentato_invio`, the wish to send an order again: each change takes that back. */
export const triedOrders = triedRows<SentOrder>('documenti');

/** Whether the server may have an order whose id there is not known. */
export const isUnanswered = (document: DocumentiRow): boolean =>
  !document.id_mrv && !isInErp(document) && (document.tentato_invio === 'S' || triedOrders.has(document.id_app));

/** The condition for a document that the user has not changed since it was read. */
export const isUnchanged = ({ id_app, whenlog }: Pick<DocumentiRow, 'id_app' | 'whenlog'>): Query => sql`id_app = ${id_app} AND whenlog IS ${whenlog}`;
