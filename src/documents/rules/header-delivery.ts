// On which days the goods of a document can be delivered.
import { dateText, dayOf } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { DocumentHeader } from '../header.ts';
import { isDeliveredInSeason, orderDayIfOpen } from './features.ts';

type Dated = Pick<DocumentHeader, 'DTNOW' | 'VICOS' | 'dt_ord' | 'id_ese_stag' | 'dt_ini_cons' | 'dt_fi_cons'>;

/** A limit that a day exceeds. Limit 1 is the time that the goods need, and limit 2 the delivery window of the season. */
interface Limit { readonly side: 'Min' | 'Max'; readonly day: number; readonly number: 1 | 2 }

function limitOf(header: Dated, day: number, first = 0): Limit | undefined {
  const { id_ese_stag, dt_ini_cons, dt_fi_cons } = header;
  if (isDeliveredInSeason(header) && id_ese_stag) {
    if (dt_ini_cons && day < dayOf(dt_ini_cons)) return { side: 'Min', day: dayOf(Math.max(dt_ini_cons, first)), number: 2 };
    if (dt_fi_cons && day > dt_fi_cons) return { side: 'Max', day: dayOf(dt_fi_cons), number: 2 };
  }
  return day < first && day !== orderDayIfOpen(header) ? { side: 'Min', day: first, number: 1 } : undefined;
}

interface Refusal {
  readonly message: string;
  /** The nearest possible day. There is none if the goods take longer than the season. */
  readonly instead: number | null;
}

/** Says why the goods of a document can't be delivered on a day. `first` is the first day after the time that they need. */
export function refusedDelivery(header: Dated, day: number, first?: number): Refusal | undefined {
  const limit = limitOf(header, day, first);
  return limit && {
    message: `${text('mob.Doc_DataNonValida')} (${limit.side}: ${dateText(limit.day)}) (${limit.number})`,
    instead: limitOf(header, limit.day, first) ? null : limit.day,
  };
}
