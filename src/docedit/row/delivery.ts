// When the row in the editor is delivered. Another date can bring another price.
import { dateText, dayOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idDec_calcolaDecadiNuovaRigaNoTC } from '#articles/stock/delivery-dates.ts';
import type { Sql } from '#database/database.ts';
import { hasPeriods, idO_calcolaDtConsegnaNuovaRiga } from '#documents/rows/delivery.ts';
import { rowDraft } from '#documents/rows/draft.ts';
import { idO_ricalcolaPrezzoRigaNoTC } from '#documents/rows/reprice.ts';
import { repriced } from '#documents/rules/row-prices.ts';
import { change, edited, header } from './edited.ts';

/** Gives the row its date of delivery unless it has one, and returns the first day that the user may choose. */
export async function prepareDelivery(db: Sql): Promise<number | undefined> {
  if (!hasPeriods(header())) {
    const { dt_consegna, earliest } = idO_calcolaDtConsegnaNuovaRiga(edited());
    if (dt_consegna) change({ dt_consegna });
    return earliest;
  }
  const before = edited().dt_consegna;
  const { row: { decadi = [], cod_decadi = '', dt_consegna }, earliest } = await idDec_calcolaDecadiNuovaRigaNoTC(db, edited());
  change({ decadi, cod_decadi, dt_consegna });
  if (dt_consegna && !before && header().tp_d_listino === 'C') await deliverOn(db, dt_consegna);
  return earliest;
}

/** Changes the date of delivery, and the price to that of the new date, also if the user has typed one. */
async function deliverOn(db: Sql, date: number): Promise<void> {
  change({ dt_consegna: date });
  const { id_articolo: article, id_colore: colour } = edited();
  const price = await idO_ricalcolaPrezzoRigaNoTC(db, { article, colour, date });
  rowDraft.value = repriced(edited(), price);
}

/** Whether the row can be delivered on the day of the order, although all others need longer. */
const isOrderDay = (day: number): boolean => header().DTNOW === 'S' && day === dayOf(header().dt_ord);

/** Lets the user choose a day. One that is too early is replaced by the first possible day. */
export async function chooseDelivery(db: Sql, day: number, earliest: number | undefined): Promise<void> {
  const tooEarly = earliest !== undefined && day < earliest && !isOrderDay(day);
  await deliverOn(db, tooEarly ? earliest : day);
  if (tooEarly) throw new Failure(`${text('mob.Doc_DataNonValida')} (Min: ${dateText(earliest)})`);
}
