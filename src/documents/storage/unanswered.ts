// New orders that were sent without an answer: the server may have them all the same.
import { triedRows } from '#core/server/tried-rows.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { isInErp } from '../rules/document.ts';

/** They are kept with the `whenlog` that was sent, apart from `tentato_invio`, because each change resets that. */
export const triedOrders = triedRows<number | null>('documenti');

export const isUnanswered = (document: DocumentiRow): boolean =>
  !document.id_mrv && !isInErp(document) && (document.tentato_invio === 'S' || triedOrders.has(document.id_app));
