import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { dayOf } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import { db } from '#database/db.ts';
import { hasPeriods } from '#documents/rows/delivery.ts';
import { orderDayIfOpen } from '#documents/rules/features.ts';
import { act } from '#ui/act.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { openDates } from '../../rules/open-dates.ts';
import { chooseDelivery } from '../delivery.ts';
import type { EditedRow } from '../edited.ts';

/** The day on which the row is delivered: any from the earliest on, or one of the open dates of the company. */
export function deliveryField(row: EditedRow, earliest: number | undefined): TemplateResult {
  const { dt_consegna, decadi = [] } = row.draft.value;
  const header = row.order.value;
  const choose = async ({ target }: Event & { target: DateField | SelectField }): Promise<void> => {
    await act(() => chooseDelivery(db, row, { day: Number(target.value), earliest }));
    target.value = row.draft.value.dt_consegna ?? '';
  };
  if (hasPeriods(header)) {
    const open = decadi.filter(({ data }) => data >= (earliest ?? 0) || data === dt_consegna);
    return html`
      <select-field id="idInsRigaNoTCDecadiSelect" label=${text('mob.Doc_DataConsegna')} .value=${live(dt_consegna ?? '')}
        .options=${openDates(open, dt_consegna)} @ionChange=${choose}></select-field>`;
  }
  const orderDay = orderDayIfOpen(header);
  return html`
    <date-field id="idInsRigaNoTCDtConsPicker" label=${text('mob.Doc_DataConsegna')} .value=${live(dt_consegna)} ?disabled=${hasStockByDate()}
      .min=${earliest && Math.min(orderDay ?? earliest, earliest)} ?today=${header.DTCLC === -1 || orderDay === dayOf(Date.now())} @ionChange=${choose}></date-field>`;
}
