// What a copy of a document keeps, and what has to be different today.
import { dayOf, daysAfter } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { DeliveryDate } from '#articles/stock/rules/arrivals.ts';
import type { DestinatariRow, DocumentiRow } from '#database/rows.ts';
import type { PaymentTerms, Season } from '../configuration.ts';
import type { EnteredColumn } from '../entered-column.ts';
import type { DocumentHeader } from '../header.ts';
import { destinationOf } from './destination.ts';
import { isDeliveredInSeason, orderDayIfOpen, plansDeliveries } from './features.ts';
import { paymentDiscounts } from './payment.ts';
import { seasonFields, usableSeasons } from './seasons.ts';

/** The lists of the company and the customer as they are today. */
export interface Lists {
  readonly seasons: readonly Season[];
  readonly payments: readonly PaymentTerms[];
  readonly consignees: readonly DestinatariRow[];
  /** The dates to choose from, if the goods are not delivered on any day. */
  readonly open?: readonly Pick<DeliveryDate, 'data'>[] | undefined;
}

export interface Copy {
  readonly header: DocumentHeader;
  /** What is different, for the user. */
  readonly remarks: readonly TextKey[];
}

type Source = Omit<DocumentiRow, 'id_app'>;

/** Fills the header of a new document from another one of the same type and customer. Without a season, payment or warehouse that can be used today there is no copy. */
export function copiedHeader(header: DocumentHeader, source: Source, { seasons, payments, consignees, open }: Lists): Copy {
  const { cod_pag, cod_dep, id_dest, dt_inizio_pag } = source;
  const season = seasonOf(header, source, seasons);
  const dated = { ...header, ...seasonFields(season) };
  const dt_cons = deliveryOf(dated, source.dt_cons, open);
  if (!payments.some(({ cdp }) => cdp === cod_pag?.trim())) throw new Failure(text('mob.Doc_PagNonTrovato'));
  const onlyWarehouse = { cod: header.cod_dep, desc: header.des_dep }; // some types of documents leave no choice
  const warehouse = header.depositi.length > 0 ? header.depositi.find(({ cod }) => cod === cod_dep?.trim()) : onlyWarehouse;
  if (!warehouse) throw new Failure(text(cod_dep ? 'mob.Doc_DepNonTrovato' : 'mob.Doc_NoDepInDoc'));
  const consignee = consignees.find(({ id_destinatario }) => String(id_destinatario) === id_dest);
  const startsLate = Boolean(dt_inizio_pag) && dt_inizio_pag! < header.dt_ord;
  const { suff, cod_div, des_pag, id_rif_sogg, rif_sogg, spe_tra, spe_inc, tot_spe, dest_rs1, dest_rs2, dest_ind, dest_loc } = source;
  const destination = id_dest ? destinationOf(consignee) : { id_dest: null, dest_rs1, dest_rs2, dest_ind, dest_loc }; // an address can belong to no consignee
  const { id_iva, p_sco1, p_sco2, p_sco3 } = header; // they are those of today
  const entered: Pick<DocumentHeader, EnteredColumn> = {
    ...destination, dt_cons, cod_pag, des_pag, id_iva, p_sco1, p_sco2, p_sco3, stato: 'P', suff, rif_sogg, cod_dep: warehouse.cod,
  };
  return {
    header: {
      ...dated, ...entered, ...paymentDiscounts(payments, cod_pag), dt_inizio_pag: startsLate ? header.dt_ord : dt_inizio_pag,
      des_dep: warehouse.desc, cod_div, id_rif_sogg, spe_tra: spe_tra ?? header.spe_tra, spe_inc: spe_inc ?? header.spe_inc, tot_spe: tot_spe ?? header.tot_spe,
    },
    remarks: [
      ...dt_cons === source.dt_cons ? [] : ['mob.Doc_DtConsRicalcolata'] as const,
      ...id_dest && id_dest !== '-1' && !consignee ? ['mob.Doc_DestNonRiportato'] as const : [],
      ...startsLate ? ['mob.Doc_DtPagRicalcolata'] as const : [],
    ],
  };
}

/** The same season, if documents can be written in it today. The ERP knows it by its code, and an order that was written on a device by its id. */
function seasonOf({ tp_num, dt_ord }: DocumentHeader, { ese_doc_erp, id_ese_stag }: Source, seasons: readonly Season[]): Season {
  if (!ese_doc_erp && !id_ese_stag) throw new Failure(text('mob.Doc_NoEseStagInDoc'));
  const season = usableSeasons(seasons, { tp_num }, dt_ord).find(({ ide, idi }) => (ese_doc_erp ? idi === ese_doc_erp : ide === id_ese_stag));
  if (!season) throw new Failure(text('mob.Doc_EseStagNonTrovato'));
  return season;
}

/** The same delivery date if it is still possible, or the next one that is. If it must be in the season, it is the last one there at most. */
function deliveryOf(header: DocumentHeader, wanted: number | null, open: Lists['open']): number {
  const { dt_ord, DTCLC, dt_ini_cons, dt_fi_cons } = header;
  const first = daysAfter(dt_ord, Math.max(DTCLC ?? 0, 0));
  const isPossible = wanted && (wanted >= (plansDeliveries(header) ? first : dt_ord) || dayOf(wanted) === orderDayIfOpen(header));
  const [start, end] = isDeliveredInSeason(header) ? [dayOf(dt_ini_cons ?? 0), dt_fi_cons || Infinity] : [0, Infinity];
  const date = Math.min(Math.max(isPossible ? wanted : first, start), end);
  const days = open?.map(({ data }) => data).filter((day) => day >= start && day <= end) ?? [];
  return days.find((day) => day >= date) ?? days.at(-1) ?? date;
}
