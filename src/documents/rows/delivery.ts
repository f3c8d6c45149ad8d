// When the rows of a document are delivered.
import { dayOf, daysAfter } from '#base/dates.ts';
import { idSyncMaga_checkDecadiByDitta } from '#articles/stock/server.ts';
import { setting } from '#core/company/company.ts';
import type { DocumentHeader } from '../header.ts';

/** The first day on which new goods can be delivered, if the type of the document says how long it takes. */
export const firstDelivery = ({ dt_ord, DTCLC }: Pick<DocumentHeader, 'dt_ord' | 'DTCLC'>): number | undefined =>
  (DTCLC === null || DTCLC < 0 ? undefined : daysAfter(dt_ord, DTCLC));

/** The first day that an open date can have. */
export const openFrom = (header: Pick<DocumentHeader, 'dt_ord' | 'DTCLC'>): number => firstDelivery(header) ?? dayOf(header.dt_ord);

/** The date that new goods get: that of the document or, if it has none, the first possible one. Nothing is delivered before today. */
export function usualDelivery(header: Pick<DocumentHeader, 'dt_cons' | 'dt_ord' | 'DTCLC'>): number | null {
  const date = header.dt_cons || firstDelivery(header);
  return date ? Math.max(date, dayOf(Date.now())) : null;
}

/** Whether rows are delivered on the open dates of ten-day periods. What is available by date counts more. */
export const hasPeriods = ({ decadi_attive }: Pick<DocumentHeader, 'decadi_attive'>): boolean =>
  decadi_attive && idSyncMaga_checkDecadiByDitta({ GEDEC: setting('GEDEC') }) && setting('GEADI') !== 'S';

interface Delivery {
  readonly dt_consegna: number | null;
  /** The first day that the user may choose. */
  readonly earliest?: number | undefined;
}

/** The delivery date of a row: its own, or the usual one. Without dates in rows it is null. */
export function idO_calcolaDtConsegnaNuovaRiga(header: DocumentHeader, { dt_consegna = null }: { readonly dt_consegna?: number | null }): Delivery {
  if (header.DTCON !== 'S') return { dt_consegna: null };
  return { dt_consegna: dt_consegna || usualDelivery(header), earliest: firstDelivery(header) };
}
