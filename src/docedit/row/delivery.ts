// When the row in the editor is delivered. Another date can bring another price.
import { dateText, dayOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idDec_calcolaDecadiNuovaRigaNoTC } from '#articles/stock/delivery-dates.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { hasPeriods, idO_calcolaDtConsegnaNuovaRiga } from '#documents/rows/delivery.ts';
import { idO_ricalcolaPrezzoRigaNoTC } from '#documents/rows/reprice.ts';
import { vatAtPrice } from '#documents/rows/vat.ts';
import { repriced } from '#documents/rules/row-prices.ts';
import { change, type EditedRow } from './edited.ts';

/** Gives the row its date of delivery unless it has one, and returns the first day that the user may choose. */
export async function prepareDelivery(db: Sql, row: EditedRow): Promise<number | undefined> {
  const [header, draft] = [row.order.value, row.draft.value];
  if (!hasPeriods(header)) {
    const { dt_consegna, earliest } = idO_calcolaDtConsegnaNuovaRiga(header, draft);
    if (dt_consegna) change(row, { dt_consegna });
    return earliest;
  }
  const { row: { decadi = [], cod_decadi = '', dt_consegna }, earliest } = await idDec_calcolaDecadiNuovaRigaNoTC(db, header, draft);
  change(row, { decadi, cod_decadi, dt_consegna });
  if (draft.nuovaRiga && dt_consegna && !draft.dt_consegna && header.tp_d_listino === 'C') await deliverOn(db, row, dt_consegna);
  return earliest;
}

/** Changes the date of delivery, and the price to that of the new date, also if the user has typed one. */
function deliverOn(db: Sql, row: EditedRow, date: number): Promise<void> {
  change(row, { dt_consegna: date });
  return priceOn(db, row, date);
}

/** Gives the row the usual price of a day. */
export async function priceOn(db: Sql, row: EditedRow, date: number): Promise<void> {
  const { id_articolo: article, id_colore: colour } = row.draft.value;
  const price = await idO_ricalcolaPrezzoRigaNoTC(db, row.order.value, { article, colour, date });
  row.draft.value = repriced(row.draft.value, price);
  change(row, await vatAtPrice(db, row.order.value, row.draft.value));
}

/** Whether the row can be delivered on the day of the order, although all others need longer. */
const isOrderDay = ({ DTNOW, dt_ord }: DocumentHeader, day: number): boolean => DTNOW === 'S' && day === dayOf(dt_ord);

/** Lets the user choose a day. One that is too early is replaced by the first possible day. */
export async function chooseDelivery(db: Sql, row: EditedRow, { day, earliest }: { readonly day: number; readonly earliest: number | undefined }): Promise<void> {
  const tooEarly = earliest !== undefined && day < earliest && !isOrderDay(row.order.value, day);
  await deliverOn(db, row, tooEarly ? earliest : day);
  if (tooEarly) throw new Failure(`${text('mob.Doc_DataNonValida')} (Min: ${dateText(earliest)})`);
}
