// When the colours of a row are delivered, and what follows from the date.
import { idDec_ricalcolaDecadiRigaTC } from '#articles/stock/delivery-dates.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { choosesPeriod, idO_calcolaDtConsegnaNuovaRiga } from '#documents/rows/delivery.ts';
import type { ColourDraft, ColourEntry } from '#documents/rows/draft.ts';
import { idO_RicalcolaPrezzo, type ColourPrice } from '#documents/rows/reprice.ts';
import { isPricedAtDelivery } from '#documents/rules/features.ts';
import { canBeOrdered } from './rules/entries.ts';

interface ColourOf { readonly article: string; readonly entry: ColourEntry }

/**
 * Finds the open dates of a colour in its period. If that of a new colour isn't open for its quantity, the next one replaces it. Its price follows, but what was
 * agreed stays.
 */
export async function datesOf(db: Sql, header: DocumentHeader, { article, entry }: ColourOf): Promise<Partial<ColourEntry>> {
  const { id_colore: colour, cod_um: unit, dt_cons: before, qtaTot: quantity, taglie: sizes } = entry;
  const { dt_consegna: date, ...dates } = await idO_calcolaDtConsegnaNuovaRiga(db, { ...header, dt_cons: before || header.dt_cons }, { article, colour, quantity, sizes });
  if (before && (date === before || !entry.nuovaRiga)) return dates;
  const moved = { ...dates, dt_cons: date };
  if (!date || !isPricedAtDelivery(header)) return moved;
  const [usual, next] = await Promise.all([before || header.dt_ord, date].map((date) => idO_RicalcolaPrezzo(db, header, { article, colour, unit, date })));
  return termsOf(entry) === termsOf(usual!) && Number(next!.prezzo) ? { ...moved, ...next } : moved;
}

const termsOf = ({ prezzo, sco1, sco2, sco3, others }: ColourPrice): string =>
  JSON.stringify([prezzo, sco1, sco2, sco3, others?.p4, others?.p5, others?.p6].map((term) => Number(term ?? 0)));

/** Gives a date to the colours that have none, if they are delivered in periods. */
export async function withDates(db: Sql, header: DocumentHeader, draft: ColourDraft): Promise<ColourDraft> {
  if (!choosesPeriod(header)) return draft;
  const dated = async (entry: ColourEntry): Promise<ColourEntry> =>
    (entry.dt_cons || !canBeOrdered(entry) ? entry : { ...entry, ...await datesOf(db, header, { article: draft.id_articolo, entry }) });
  return { ...draft, qtaColTag: await Promise.all(draft.qtaColTag.map(dated)) };
}

/** Finds what changes in a colour when it is delivered on another date: its price does if the document has the prices of that date. */
export async function deliveredOn(db: Sql, header: DocumentHeader, { date, ...colour }: ColourOf & { readonly date: number }): Promise<Partial<ColourEntry>> {
  const { article, entry: { id_colore, cod_um: unit } } = colour;
  const change = choosesPeriod(header) ? await idDec_ricalcolaDecadiRigaTC(db, header, { ...colour, from: date }) : { dt_cons: date };
  if (!change.dt_cons || !isPricedAtDelivery(header)) return change;
  const price = await idO_RicalcolaPrezzo(db, header, { article, colour: id_colore, unit, date: change.dt_cons });
  return { ...change, ...Number(price.prezzo) && price };
}
