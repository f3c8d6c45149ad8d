// Orders that were sent without an answer: the server may have them all the same.
import { triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { isInErp } from '../rules/document.ts';

/** They are noted with the `whenlog` of the server's copy, and apart from `tentato_invio`, the wish to send an order again, because each change takes that back. */
export const triedOrders = triedRows<SentRow & { readonly before?: number | null | undefined }>('documenti');

/** Whether the server may have an order whose id there is not known. */
export const isUnanswered = (document: DocumentiRow): boolean =>
  !document.id_mrv && !isInErp(document) && (document.tentato_invio === 'S' || triedOrders.has(document.id_app));

/** The attempt to send an order as it is now. The order has not changed since, and there is no answer. */
export function attemptAsIs({ id_app, whenlog }: DocumentiRow): ReturnType<typeof triedOrders.attempt> {
  const attempt = triedOrders.attempt(id_app);
  return attempt?.sent === whenlog ? attempt : undefined;
}

/** The condition for a document that the user has not changed since it was read. */
export const isUnchanged = ({ id_app, whenlog }: Pick<DocumentiRow, 'id_app' | 'whenlog'>): Query => sql`id_app = ${id_app} AND whenlog IS ${whenlog}`;
