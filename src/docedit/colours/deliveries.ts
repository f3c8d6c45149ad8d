// When the colours of a row are delivered, and what follows from the date.
import { daysAfter } from '#base/dates.ts';
import { idDec_calcolaDecadiNuovaRigaTC, idDec_ricalcolaDecadiRigaTC } from '#articles/stock/delivery-dates.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { firstDelivery, hasPeriods } from '#documents/rows/delivery.ts';
import type { ColourDraft, ColourEntry } from '#documents/rows/draft.ts';
import { idO_RicalcolaPrezzo } from '#documents/rows/reprice.ts';

/** The first day that the user can choose. In periods the days count from today, otherwise from the date of the document. */
export const earliest = (header: DocumentHeader): number | undefined => firstDelivery(hasPeriods(header) ? { ...header, dt_ord: Date.now() } : header);

interface ColourOf { readonly article: string; readonly entry: ColourEntry }

/** Finds the open dates of a colour in its period. A colour without a date gets the first one. */
export const datesOf = (db: Sql, header: DocumentHeader, colour: ColourOf): Promise<Partial<ColourEntry>> =>
  idDec_calcolaDecadiNuovaRigaTC(db, header, { ...colour, from: earliest(header) ?? daysAfter(Date.now(), 0) });

/** Gives a date to the colours that have none, if they are delivered in periods. */
export async function withDates(db: Sql, header: DocumentHeader, draft: ColourDraft): Promise<ColourDraft> {
  if (header.DTCON !== 'S' || !hasPeriods(header)) return draft;
  const dated = async (entry: ColourEntry): Promise<ColourEntry> =>
    (entry.dt_cons || entry.bloccato === 'S' ? entry : { ...entry, ...await datesOf(db, header, { article: draft.id_articolo, entry }) });
  return { ...draft, qtaColTag: await Promise.all(draft.qtaColTag.map(dated)) };
}

/** Finds what changes in a colour when it is delivered on another date: its price does if the document has the prices of that date. */
export async function deliveredOn(db: Sql, header: DocumentHeader, { date, ...colour }: ColourOf & { readonly date: number }): Promise<Partial<ColourEntry>> {
  const change = hasPeriods(header) ? await idDec_ricalcolaDecadiRigaTC(db, header, { ...colour, from: date }) : { dt_cons: date };
  if (!change.dt_cons || header.tp_d_listino !== 'C') return change;
  return { ...change, ...await idO_RicalcolaPrezzo(db, header, { article: colour.article, colour: colour.entry.id_colore, date: change.dt_cons }) };
}
