// A document with all that the user needs to work on it.
import { signal, type Signal } from '@preact/signals-core';
import type { Buyer } from '#articles/buyer.ts';
import type { DeliveryDate } from '#articles/stock/rules/arrivals.ts';
import type { Amount } from '#base/amount.ts';
import type { Discount } from '#base/discounts.ts';
import type { MailAddress } from '#contacts/subject.ts';
import type { AllegatoTipoRow, DocumentiRow } from '#database/rows.ts';
import type { MailTemplate, Warehouse } from './configuration.ts';
import type { Note } from './note.ts';
import type { RowRecord } from './storage/record.ts';

/** The header of a document, with the settings of its type and company, so that nobody needs to read them again. */
export interface DocumentHeader extends State, Subject, Identity, Terms, Totals, Credit, Extras, TypeSettings, CompanySettings {}

/** An open document. Whoever has it sees its header as it is now, and replaces the header to change it. */
export type Order = Signal<DocumentHeader>;

const opened = new Map<number, Order>();

/** Opens a document with a header that was just read or saved. The same document is always the same order, also if it is opened twice. */
export function orderOf(header: DocumentHeader): Order {
  const known = header.id_app === null ? undefined : openOrder(header.id_app);
  if (known) known.value = header;
  const order = known ?? signal(header);
  if (header.id_app !== null) opened.set(header.id_app, order);
  return order;
}

/** The order with a local id, if it was opened. This is only for the exchange with the server, which knows ids. */
export const openOrder = (id: number): Order | undefined => opened.get(id);

type Flag = 'S' | 'N';

interface State {
  /** Whether it was never saved. */
  readonly nuovoDoc: boolean;
  readonly id_app: number | null;
  readonly id_mrv: number | null;
  /** "S": the last sending failed. "R": it must not be sent. */
  readonly err_trasf_mrv?: string | null;
  readonly err_trasf_erp?: string | null;
  readonly id_doc_erp?: string | null;
  /** Whether it belongs to the ERP and can only be read. */
  readonly isDocERP?: boolean;
  /** Whether it has changed since it was sent. */
  readonly modificato_sn: Flag;
  readonly tentato_invio: Flag;
  /** "P": provisional. "C": confirmed. "T": in the ERP. The server may have others. */
  readonly stato: string;
  readonly cod_stato: string | null;
}

interface Subject extends Pick<DocumentiRow, 'id_sogg' | 'id_prosp' | 'id_dest' | 'dest_rs1' | 'dest_rs2' | 'dest_ind' | 'dest_loc' | 'rif_sogg' | 'id_rif_sogg'> {
  readonly id_ditta: number;
  /** What the prices for the customer or prospect depend on. */
  readonly buyer: Buyer;
  readonly codSoggetto: string | null;
  readonly ragSoggetto: string | null;
  /** The addresses that mails with the document can go to. */
  readonly lista_email: readonly MailAddress[];
}

interface Identity extends Pick<DocumentiRow, 'nr_doc_web' | 'nr_doc_erp' | 'suff' | 'id_ese_stag' | 'dt_cons' | 'dt_inizio_pag'> {
  readonly cod_doc: string;
  readonly des_doc: string;
  readonly tp_num: string;
  readonly cod_num: string | null;
  readonly cod_ese_stag: string | null;
  readonly des_ese_stag: string | null;
  /** The season's delivery window. */
  readonly dt_ini_cons?: number | null;
  readonly dt_fi_cons?: number | null;
  readonly dt_ord: number;
  /** The delivery dates to choose from, and the table that they come from. */
  readonly cod_decade?: string | null;
  readonly decadi?: readonly DeliveryDate[];
  /** Whether the next save changes the delivery dates of the rows, too. */
  readonly aggiornaDtConsRighe?: boolean;
}

interface Terms extends Pick<DocumentiRow, 'cod_pag' | 'des_pag' | 'id_iva' | 'cod_div' | 'cod_dep'> {
  readonly pag_sco1: Amount;
  readonly pag_sco2: Amount;
  readonly pag_sco3: Amount;
  /** The discounts of the whole document. */
  readonly p_sco1: Discount;
  readonly p_sco2: Discount;
  readonly p_sco3: Discount;
  /** The customer's discounts, which new rows get. */
  readonly r_sco1: Discount;
  readonly r_sco2: Discount;
  readonly r_sco3: Discount;
  readonly des_iva: string;
  readonly des_dep: string | null;
  /** The warehouses that the type may use. */
  readonly depositi: readonly Warehouse[];
  /** The price list of the type. */
  readonly listDoc: string | null;
  /** The customer's categories in the discount matrix. */
  readonly cat_sog: readonly string[];
  /** The account that says what is in stock, and what the company calls it. */
  readonly esist: string;
  readonly desCampCont: string;
}

interface Totals {
  readonly tot_imp: Amount;
  readonly tot_iva: Amount;
  readonly tot_doc: Amount;
  readonly spe_tra: Amount;
  readonly spe_inc: Amount;
  readonly tot_spe: Amount;
}

interface Credit {
  /** New documents for a customer in dispute: "B" refuses them, "V" asks the user, "N" doesn't check. */
  readonly CKCON: string;
  /** "S" if open payments are checked also without a limit in `GGBLO`. */
  readonly CKINS: string;
  /** The days that a payment may be late before the customer is blocked. With 0 or an empty text it never is. */
  readonly GGBLO: string;
  /** What the customer still has to pay, and the part that is overdue. */
  readonly esposizione: Amount;
  readonly scaduto: Amount;
  /** The time of these figures. */
  readonly scadDtSync: number;
  /** The days until the customer is blocked; -1 if it is blocked, 0 if there is no limit. */
  readonly giorniAlBlocco: number;
}

interface Extras {
  readonly id_pratica_t: number | null;
  readonly titolo?: string | null;
  readonly numero?: string | null;
  readonly info_impianto?: string | null;
  /** Whether it has notes. */
  readonly note: Flag;
  /** The notes and rows of a document that is only on the server. */
  readonly note_online?: readonly Note[] | null;
  readonly righe?: readonly RowRecord[] | null;
  readonly id_tipo_all: number | null;
  /** "S": signed PDFs wait to be sent. "I": the server has them. */
  readonly stato_all: string | null;
  /** The kinds of attachments that it can have. */
  readonly aree_all: readonly AllegatoTipoRow[];
  readonly template: readonly MailTemplate[];
  /** The company's environment: "Q9" has rules of its own for VAT and notes. */
  readonly ambiente: string;
}

export interface TypeSettings {
  /** The units that the user enters: "1", "2" or both, and "C" with packagings. */
  readonly GUMIS: string;
  /** "ART" if packagings belong to articles. */
  readonly TRECONF: string;
  /** The movement that packagings must be for: "V", "A" or "I". */
  readonly tp_art_conf: string;
  /** "C" if the prices are those of the delivery date. */
  readonly tp_d_listino: string;
  /** From this time on nothing is delivered any more. */
  readonly dataKiller: number | null;
  /** The days from the document's date to the delivery of new rows; -1 for none. */
  readonly DTCLC: number | null;
  /** The ways to add articles: "A" from the lists of articles, "B" by barcode, "C" or "W" from the catalogue. */
  readonly DTPIN: string;
  /** "S" if the user is asked before he saves a header without a consignee. */
  readonly CDEST: string;
  /** The types that notes can have: "A:For the driver;B:For the customer". */
  readonly NOTEI: string;
  /** "S" if goods can be delivered on the day of the order, even if they take longer otherwise. */
  readonly DTNOW: string;
  /** Goods that are taken back: "N" allows none, "S" no more than the document has of the article. */
  readonly GERES: string;
  /** How the discounts of the price list and those of the customer are joined: 0 to 3. */
  readonly GESCO: number;
  /** The price list of promotions, if the user may use it. */
  readonly LPROM: string | null;
  /** Not empty if nobody can order more than there is and will arrive. */
  readonly GEARO: string;
  /** "N" if goods can be delivered outside the season. "C" if the user has to choose the day of delivery before the season. */
  readonly VICOS: string;
  /** "N" if prices and totals are hidden. */
  readonly VIPRZ: Flag;
  /** Not empty if rows always have the VAT of their article. */
  readonly TREIVA: string;
  /** The VAT code of rows if the document has none. "@SOG" and "@SOGFAT": the customer's. Empty: the article's. */
  readonly TRECIVA: string;
  /** Whether and when the price of the last sale counts. */
  readonly AHUPV: string;
  /** "C" if the customer signs on the device, and not in another app. */
  readonly TPFIR: string;
  /** The places for signatures in the PDFs of the server, one digit for each: "13". */
  readonly NFIRE: string;
  /** Whether deliveries are planned in periods of ten days. */
  readonly decadi_attive: boolean;
  /** Whether the device prints it, and whether the server does. */
  readonly appdf: string;
  readonly sn_cfg_stampa: Flag;
}

interface CompanySettings {
  /** The types of the documents that the recent articles are taken from, separated by commas. */
  readonly FCDOC: string;
  /** "S" if each row has its own delivery date. */
  readonly DTCON: string;
  /** Rows without a price: "S" allows them, "N" refuses them, any other asks the user. */
  readonly ACPZ0: string;
}
