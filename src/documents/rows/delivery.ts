// When the rows of a document are delivered.
import { dayOf, daysAfter } from '#base/dates.ts';
import { idDec_getCodDecadi, idDec_getDecadiDispPerRigaDoc, idDec_searchDateDisponibili, type Deliveries, type Goods } from '#articles/stock/delivery-dates.ts';
import { idSyncMaga_checkDecadiByDitta } from '#articles/stock/server.ts';
import { setting } from '#core/company/company.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentHeader } from '../header.ts';
import { plansDeliveries } from '../rules/features.ts';
import { newDelivery } from '../rules/new-delivery.ts';

/** The first day on which new goods can be delivered, if the type of the document says how long it takes. */
export const firstDelivery = ({ dt_ord, DTCLC }: Pick<DocumentHeader, 'dt_ord' | 'DTCLC'>): number | undefined =>
  (DTCLC === null || DTCLC < 0 ? undefined : daysAfter(dt_ord, DTCLC));

/** The first day that an open date can have. */
export const openFrom = (header: Pick<DocumentHeader, 'dt_ord' | 'DTCLC'>): number => Math.max(firstDelivery(header) ?? 0, dayOf(Date.now()));

/** Whether nobody can order more of an article than there is and will arrive. What arrives later gets rows of its own. */
export const isLimitedToStock = ({ GEARO }: Pick<DocumentHeader, 'GEARO'>): boolean => GEARO !== '' && hasStockByDate();

/** Whether rows are delivered on the open dates of ten-day periods. What is available by date counts more. */
export const hasPeriods = ({ decadi_attive }: Pick<DocumentHeader, 'decadi_attive'>): boolean =>
  decadi_attive && idSyncMaga_checkDecadiByDitta({ GEDEC: setting('GEDEC') }) && !hasStockByDate();

/** Whether the user chooses one of the open dates of the company for a document and its rows, and not any day. */
export const choosesPeriod = (header: Pick<DocumentHeader, 'decadi_attive' | 'DTCON'>): boolean => plansDeliveries(header) && hasPeriods(header);

/** Finds the open dates for a document, if it is delivered on one of them. */
export const openDatesFor = async (db: Sql, header: DocumentHeader): Promise<Deliveries | undefined> =>
  (choosesPeriod(header) ? idDec_searchDateDisponibili(db, await idDec_getCodDecadi(db, header.cod_doc), openFrom(header)) : undefined);

/** The date of delivery of a new row, and the dates that the user can choose from if not every day is open. */
interface Delivery extends Partial<Deliveries> { readonly dt_consegna: number | null }

/** Finds when goods are delivered in a new row of a document. */
export async function idO_calcolaDtConsegnaNuovaRiga(db: Sql, header: DocumentHeader, goods: Goods): Promise<Delivery> {
  const { cod_doc, dt_cons } = header;
  const open = choosesPeriod(header) ? await idDec_getDecadiDispPerRigaDoc(db, cod_doc, openFrom(header), goods) : undefined;
  const wanted = dt_cons || (plansDeliveries(header) ? firstDelivery(header) : null);
  return { ...open, dt_consegna: newDelivery({ wanted, today: dayOf(Date.now()), open: open?.decadi }) };
}
