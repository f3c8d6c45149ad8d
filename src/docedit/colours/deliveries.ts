// When the colours of a row are delivered, and what follows from the date.
import { big, rounded } from '#base/amount.ts';
import { daysAfter } from '#base/dates.ts';
import { idDec_calcolaDecadiNuovaRigaTC, idDec_ricalcolaDecadiRigaTC } from '#articles/stock/delivery-dates.ts';
import type { Sql } from '#database/database.ts';
import { documentHeader } from '#documents/header.ts';
import { firstDelivery, hasPeriods } from '#documents/rows/delivery.ts';
import type { ColourDraft, ColourEntry } from '#documents/rows/draft.ts';
import { idO_RicalcolaPrezzo } from '#documents/rows/reprice.ts';

/** The first day that the user can choose. In periods the days count from today, otherwise from the date of the document. */
export const earliest = (): number | undefined => {
  const header = documentHeader.value!;
  return firstDelivery(hasPeriods(header) ? { ...header, dt_ord: Date.now() } : header);
};

/** Finds the open dates of a colour in its period. A colour without a date gets the first one. */
export const datesOf = (db: Sql, article: string, entry: ColourEntry): Promise<Partial<ColourEntry>> =>
  idDec_calcolaDecadiNuovaRigaTC(db, article, entry, earliest() ?? daysAfter(Date.now(), 0));

/** Gives a date to the colours that have none, if they are delivered in periods. */
export async function withDates(db: Sql, draft: ColourDraft): Promise<ColourDraft> {
  const header = documentHeader.value!;
  if (header.DTCON !== 'S' || !hasPeriods(header)) return draft;
  const lacksDate = ({ dt_cons, bloccato }: ColourEntry): boolean => !dt_cons && bloccato !== 'S';
  return { ...draft, qtaColTag: await Promise.all(draft.qtaColTag.map(async (entry) => (lacksDate(entry) ? { ...entry, ...await datesOf(db, draft.id_articolo, entry) } : entry))) };
}

/** Finds what changes in a colour when it is delivered on another date: its price does if the document has the prices of that date. */
export async function deliveredOn(db: Sql, article: string, entry: ColourEntry, date: number): Promise<Partial<ColourEntry>> {
  const header = documentHeader.value!;
  const change = hasPeriods(header) ? await idDec_ricalcolaDecadiRigaTC(db, article, entry, date) : { dt_cons: date };
  if (!change.dt_cons || header.tp_d_listino !== 'C') return change;
  const { prezzo, ...discounts } = await idO_RicalcolaPrezzo(db, { article, colour: entry.id_colore, date: change.dt_cons });
  return { ...change, ...discounts, prezzo: prezzo ?? rounded(big(0)) };
}
