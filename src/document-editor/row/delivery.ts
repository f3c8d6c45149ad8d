// When the row in the editor is delivered. Another date can bring another price.
import { dateText, dayOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { firstDelivery, idO_calcolaDtConsegnaNuovaRiga } from '#documents/rows/delivery.ts';
import { movedTo, pricedOn } from '#documents/rows/reprice.ts';
import { orderDayIfOpen, plansDeliveries } from '#documents/rules/features.ts';
import { priceOf } from '#documents/rules/row-prices.ts';
import { change, type EditedRow } from './edited.ts';

/** Finds the dates for the row, gives it one unless it has one, and returns the first day that the user may choose. A copy is not delivered in the past, either. */
export async function prepareDelivery(db: Sql, row: EditedRow): Promise<number | undefined> {
  const [header, draft] = [row.order.value, row.draft.value];
  const today = dayOf(Date.now());
  const isPast = draft.nuovaRiga && !!draft.dt_consegna && draft.dt_consegna < today;
  if (!plansDeliveries(header)) {
    if (isPast) row.draft.value = await movedTo(db, header, draft, Math.max(header.dt_cons ?? 0, today));
    return undefined;
  }
  const { dt_consegna, ...dates } = await idO_calcolaDtConsegnaNuovaRiga(db, header, { article: draft.id_articolo, colour: draft.id_colore ?? null, quantity: draft.qta });
  change(row, dates);
  if (dt_consegna && (isPast || !draft.dt_consegna)) row.draft.value = await movedTo(db, header, row.draft.value, dt_consegna);
  return firstDelivery(header);
}

/** Changes the date of delivery, and the price to that of the new date, also if the user has typed one. If nothing is known of the prices then, it stays. */
async function deliverOn(db: Sql, row: EditedRow, date: number): Promise<void> {
  change(row, { dt_consegna: date });
  const priced = await pricedOn(db, row.order.value, row.draft.value, date);
  if (Number(priceOf(priced))) row.draft.value = priced;
}

/** Lets the user choose a day. One that is too early is replaced by the first possible day. */
export async function chooseDelivery(db: Sql, row: EditedRow, { day, earliest }: { readonly day: number; readonly earliest: number | undefined }): Promise<void> {
  const tooEarly = earliest !== undefined && day < earliest && day !== orderDayIfOpen(row.order.value);
  await deliverOn(db, row, tooEarly ? earliest : day);
  if (tooEarly) throw new Failure(`${text('mob.Doc_DataNonValida')} (Min: ${dateText(earliest)})`);
}
