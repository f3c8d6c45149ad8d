// What the back office has configured for the documents of a company.
import { asSent, type Reader } from '#base/reading.ts';
import { readList } from '#core/configuration/files.ts';

type Flag = 'S' | 'N';

export interface Warehouse { readonly cod: string; readonly desc: string }
export interface MailTemplate { readonly idtpl: number; readonly descr: string }

/** A type of documents with its settings. An older server leaves some of them out. */
export interface DocumentType extends Partial<Printing> {
  readonly cod: string;
  readonly des: string;
  /** "U" if it can be used on the device. */
  readonly tp_vis: string;
  /** Whether it can be for a customer, and for a supplier. */
  readonly intesta_cli: Flag;
  readonly intesta_for: Flag;
  /** The kinds of subjects that it can be for. Empty means all. */
  readonly cfg_doc_sog?: string | readonly string[] | null;
  /** The type of the seasons that it can be in. */
  readonly tp_num: string;
  /** The code of its numbers. Types with the same code share them. */
  readonly cod_num: string | null;
  /** "N" if its documents are never provisional. */
  readonly prv?: Flag | null;
  readonly gumis: string | null;
  readonly treconf: string | null;
  readonly tp_art_conf: string | null;
  readonly przum?: string | null;
  readonly tp_d_listino?: string | null;
  readonly id_list_doc?: string | null;
  readonly lprom?: string | null;
  /** "@SOG": the customer's warehouse. */
  readonly cod_dep?: string | null;
  readonly des_dep?: string | null;
  readonly cod_dep_abil?: readonly Warehouse[] | null;
  /** The VAT code of its documents. "@SOG" and "@SOGFAT": the customer's. */
  readonly zeroiva?: string | null;
  readonly treiva?: string | null;
  readonly treciva?: string | null;
  readonly dtpin?: string | null;
  readonly dtclc?: number | null;
  readonly dtnow?: string | null;
  readonly dt_kill?: number | null;
  readonly tolgg?: number | null;
  readonly vicos?: string | null;
  readonly viprz?: Flag | null;
  readonly cdest?: string | null;
  readonly geres?: string | null;
  readonly gesco?: number | null;
  readonly gearo?: string | null;
  readonly ahupv?: string | null;
  readonly notei?: string | null;
  readonly trasp?: string | null;
  readonly numpr?: string | null;
  readonly ddoc?: string | null;
  readonly sn_comm?: Flag | null;
  readonly ls_stati_doc?: readonly object[] | null;
}

interface Printing {
  /** How it is signed. "C": the signatures are placed into the print. */
  readonly tpfir: string | null;
  readonly nfire: string | null;
  /** Not blank if the device prints it, with these templates. Otherwise the back office does. */
  readonly appdf: string | null;
  readonly testaD: string | null;
  readonly corpoD: string | null;
  readonly piedeD: string | null;
  readonly sn_cfg_stampa: Flag | null;
  /** The templates for mails with documents of the app, and with those of the ERP. */
  readonly tmpl: readonly MailTemplate[] | null;
  readonly tmplerp: readonly MailTemplate[] | null;
}

/** A season or financial year. Documents are numbered in it. Times are milliseconds; a text with the same date counts more. */
export interface Season {
  readonly ide: string | number;
  readonly idi: string;
  readonly cdi: string;
  readonly tpi: string;
  /** Whether it is in use. */
  readonly sn: Flag;
  /** When documents can be written in it. */
  readonly dini?: number | null;
  readonly dfine?: number | null;
  readonly dini_str?: string | null;
  readonly dfine_str?: string | null;
  /** When their goods are delivered. */
  readonly dic?: number | null;
  readonly dfc?: number | null;
  readonly dic_str?: string | null;
  readonly dfc_str?: string | null;
}

export interface VatCode {
  readonly idi: string | number;
  readonly cdi: string;
  /** "0": VAT is added to the price. "1": the price includes it. Any other: there is none. */
  readonly tpi: string | number;
  /** The rate in percent. */
  readonly pal: string | number;
  readonly dbi: string;
  readonly dei: string;
}

export interface PaymentTerms {
  readonly cdp: string;
  readonly ddp: string;
  readonly dtd: string;
  readonly det: string;
  readonly del: string;
  /** Up to three discounts in percent: "2;;". */
  readonly psm?: string | null;
}

export const typesOf = (company: number): Promise<readonly DocumentType[]> => readList(company, 'cdd', asSent as Reader<DocumentType>);
export const seasonsOf = (company: number): Promise<readonly Season[]> => readList(company, 'vsgese', asSent as Reader<Season>);
export const vatCodesOf = (company: number): Promise<readonly VatCode[]> => readList(company, 'iva', asSent as Reader<VatCode>);
/** All payment terms, or those that agents may choose. */
export const paymentTermsOf = (company: number, which: 'all' | 'enabled'): Promise<readonly PaymentTerms[]> => readList(company, which === 'all' ? 'cdpall' : 'cdpabi', asSent as Reader<PaymentTerms>);
/** The mail templates for documents of the ERP. */
export const erpTemplatesOf = (company: number): Promise<readonly MailTemplate[]> => readList(company, 'tplmailerp', asSent as Reader<MailTemplate>);
