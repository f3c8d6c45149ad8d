// What sets some documents apart, as their type or their company has decided.
import { dayOf } from '#base/dates.ts';
import type { DocumentHeader } from '../header.ts';

/** Prices and totals are not shown. */
export const hidesPrices = ({ VIPRZ }: Partial<Pick<DocumentHeader, 'VIPRZ'>>): boolean => VIPRZ === 'N';
/** How many discounts a row shows: three, or six if those of the customer follow those of the price. */
export const discountsShown = (header: Pick<DocumentHeader, 'VIPRZ' | 'GESCO'>): number => (hidesPrices(header) ? 0 : header.GESCO === 1 ? 6 : 3);
/** Prices are those of the day of delivery, and not those of the order. */
export const isPricedAtDelivery = ({ tp_d_listino }: Pick<DocumentHeader, 'tp_d_listino'>): boolean => tp_d_listino === 'C';
/** Each row has its own day of delivery. */
export const plansDeliveries = ({ DTCON }: Pick<DocumentHeader, 'DTCON'>): boolean => DTCON === 'S';
/** The day of the order, if goods can be delivered on it although every other day must leave them the time that they need. */
export const orderDayIfOpen = ({ DTNOW, dt_ord }: Pick<DocumentHeader, 'DTNOW' | 'dt_ord'>): number | undefined => (DTNOW === 'S' ? dayOf(dt_ord) : undefined);
/** The customer signs on the device, and not in another app. The code is `TPFIR` in types and headers, and `tp_firma` in stored documents. */
export const isSignedOnDevice = (code: string | null | undefined): boolean => code === 'C';
/** The goods must be delivered in the season of the document. */
export const isDeliveredInSeason = ({ VICOS }: Pick<DocumentHeader, 'VICOS'>): boolean => VICOS !== 'N';
/** The user has to choose the day of delivery before the season. */
export const beginsWithDelivery = ({ VICOS }: Pick<DocumentHeader, 'VICOS'>): boolean => VICOS === 'C';
