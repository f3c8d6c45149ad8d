// What changes in the header of a document when the user makes a choice.
import type { PaymentTerms, Season } from '../configuration.ts';
import type { DocumentHeader } from '../header.ts';
import { beginsWithDelivery, isDeliveredInSeason, plansDeliveries } from './features.ts';
import { refusedDelivery } from './header-delivery.ts';
import { paymentDiscounts, type Payment } from './payment.ts';
import { seasonFields, usableSeasons } from './seasons.ts';

/** The seasons that a document can be in. Some types want the delivery date first. */
export const seasonsFor = (header: DocumentHeader, seasons: readonly Season[], now: number): Season[] =>
  (beginsWithDelivery(header) && !header.dt_cons ? [] : usableSeasons(seasons, { ...header, delivery: header.dt_cons }, now));

/** Puts a document into a season. If the user may choose it first, a delivery date outside its window is lost. */
export function withSeason(header: DocumentHeader, season: Season): DocumentHeader {
  const { dt_cons } = header;
  const placed = { ...header, ...seasonFields(season) };
  return dt_cons && !beginsWithDelivery(header) && refusedDelivery(placed, dt_cons) ? { ...placed, dt_cons: null } : placed;
}

/** Changes the delivery date. A new document loses a season that it can't be in with this date, or without one. */
export function withDelivery(header: DocumentHeader, day: number | null): DocumentHeader {
  const keepsSeason = !header.nuovoDoc || (day ? !refusedDelivery(header, day) : !beginsWithDelivery(header));
  return { ...header, dt_cons: day, ...(!keepsSeason && { ...seasonFields(undefined), nr_doc_web: null }) };
}

/** Changes how the customer pays, and with it the discounts for the payment. */
export const withPayment = (header: DocumentHeader, { cdp, ddp }: Payment, terms: readonly PaymentTerms[]): DocumentHeader =>
  ({ ...header, cod_pag: cdp, des_pag: ddp, ...paymentDiscounts(terms, cdp) });

/**
 * Gives a document its usual delivery date if it has none: the first possible one. `open` are the dates of companies that deliver in periods. In a season with a
 * delivery window the user has to choose the date of a new document.
 */
export function withUsualDelivery(header: DocumentHeader, first: number, open: readonly { readonly data: number }[] | undefined): DocumentHeader {
  const { nuovoDoc, dt_cons } = header;
  if (!plansDeliveries(header) || dt_cons) return header;
  if (open) return { ...header, dt_cons: open[0]?.data ?? first };
  return nuovoDoc && isDeliveredInSeason(header) ? header : { ...header, dt_cons: first };
}
