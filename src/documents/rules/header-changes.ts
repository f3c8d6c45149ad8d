// What changes in the header of a document when the user makes a choice.
import { dayOf } from '#base/dates.ts';
import type { PaymentTerms, Season } from '../configuration.ts';
import type { DocumentHeader } from '../header.ts';
import { paymentDiscounts, type Payment } from './payment.ts';
import { seasonFields, usableSeasons } from './seasons.ts';

/** The seasons that a document can be in. Some types ("C") want the delivery date first. */
export const seasonsFor = ({ VICOS, dt_cons, tp_num }: DocumentHeader, seasons: readonly Season[], now: number): Season[] =>
  (VICOS === 'C' && !dt_cons ? [] : usableSeasons(seasons, { tp_num, delivery: dt_cons, VICOS }, now));

/** Puts a document into a season. With the type "S" a delivery date outside its window is lost. */
export function withSeason(header: DocumentHeader, season: Season): DocumentHeader {
  const { VICOS, dt_cons } = header;
  const fields = seasonFields(season);
  const isOutside = Boolean(dt_cons) && (dt_cons! < dayOf(fields.dt_ini_cons ?? 0) || dt_cons! > (fields.dt_fi_cons ?? Infinity));
  return { ...header, ...fields, dt_cons: VICOS === 'S' && isOutside ? null : dt_cons };
}

/** Changes the delivery date. A type that wants it first has no season without it. */
export const withDelivery = (header: DocumentHeader, day: number | null): DocumentHeader =>
  ({ ...header, dt_cons: day, ...(header.VICOS === 'C' && !day && header.nuovoDoc && { ...seasonFields(undefined), nr_doc_web: null }) });

/** Changes how the customer pays, and with it the discounts for the payment. */
export const withPayment = (header: DocumentHeader, { cdp, ddp }: Payment, terms: readonly PaymentTerms[]): DocumentHeader =>
  ({ ...header, cod_pag: cdp, des_pag: ddp, ...paymentDiscounts(terms, cdp) });

/**
 * Gives a document its usual delivery date if it has none: the first possible one. `open` are the dates of companies that deliver in periods. In a season with a
 * delivery window the user has to choose the date of a new document.
 */
export function withUsualDelivery(header: DocumentHeader, first: number, open: readonly { readonly data: number }[] | undefined): DocumentHeader {
  const { DTCON, VICOS, nuovoDoc, dt_cons } = header;
  if (DTCON !== 'S' || dt_cons) return header;
  if (open) return { ...header, dt_cons: open[0]?.data ?? first };
  return nuovoDoc && VICOS !== 'N' ? header : { ...header, dt_cons: first };
}
