// An article with everything that a screen shows and a document row needs: its price for the customer, its units and packagings, and what is in stock.
import type { Amount } from '#base/amount.ts';
import type { ArticoliRow } from '#database/rows.ts';
import type { Catalogue } from '#catalogue/catalogue.ts';
import type { DocumentHeader } from '#documents/header.ts';
import type { BarcodeReading } from './barcodes/rules/reading.ts';
import type { Buyer } from './buyer.ts';

/** What the prices in a document depend on. */
export type PriceContext = Pick<DocumentHeader,
  'buyer' | 'id_app' | 'dt_ord' | 'dt_cons' | 'tp_d_listino' | 'dt_fi_cons' | 'cod_ese_stag' | 'listDoc' | 'LPROM' | 'AHUPV' | 'GESCO' | 'cat_sog' |
  'r_sco1' | 'r_sco2' | 'r_sco3' | 'VIPRZ' | 'GUMIS' | 'TRECONF' | 'tp_art_conf' | 'depositi'>;

export interface PricedArticle extends
  Pick<ArticoliRow, 'cod_art' | 'descr_art' | 'id_az_mrv' | 'cod_iva' | 'tp_qta' | 'cod_tp_taglia' | 'sn_colore' | 'whenlog_img' | 'um_v' | 'um2_v' | 'um_a' | 'um2_a' | 'um_i' | 'um2_i'>,
  Partial<Pick<ArticoliRow, 'ctsc' | 'sn_matricole' | 'sn_lotti' | 'sn_magazzino'>>,
  Candidates, ChosenPrice, Ordered, Partial<Packaging>, Partial<Stock>, Partial<History> {
  /** The local id, which is unique in a list. */
  readonly id: number;
  readonly id_articolo: string;
  /** From the first sales unit to the second: "*" multiplies. Without a coefficient there is no conversion. */
  readonly operatore: '*' | '/';
  readonly coeff: Amount | null;
  /** "N" if its price is hidden. */
  readonly VIPRZ: 'S' | 'N';
  /** Empty for euros. */
  readonly cod_divisa: string;
  /** For whom it was priced. */
  readonly buyer: Buyer;
  /** The catalogue in which it was found. */
  readonly catalogue?: Catalogue;
  /** What the barcode says by which it was found. */
  readonly reading?: BarcodeReading;
}

/** The prices that were found. One of them becomes the price. */
export type Candidates = StandardPrice & LastSale & Promotion;

/** The customer's own price or that of a price list. */
export interface StandardPrice {
  readonly std_trovato: 'S' | 'N';
  /** Only the customer's own price has a customer. */
  readonly id_soggetto_std: string | null;
  readonly id_listino_std: string | null;
  readonly prezzo_std: Amount | null;
  readonly cod_um_std: string | null;
  readonly valore_2_std: Amount | null;
  readonly cod_um_2_std: string | null;
  readonly id_sconto_std: string | null;
  readonly sco1_std: Amount | null;
  readonly sco2_std: Amount | null;
  readonly sco3_std: Amount | null;
  /** Only what was agreed in a document has more than three discounts. */
  readonly sco4_std?: Amount | null;
  readonly sco5_std?: Amount | null;
  readonly sco6_std?: Amount | null;
  readonly dt_inizio_std: number | null;
  readonly dt_fine_std: number | null;
  /** The ERP id of the row in an agreement that has this price. */
  readonly id_rigo_erp_prezzi?: number | null;
}

export interface LastSale {
  /** Whether there was one. A price for a unit that the article no longer has doesn't count. */
  readonly upv_trovato: 'S' | 'N';
  /** Per first unit, which is also that of the quantity. */
  readonly prezzo_upv: Amount | null;
  readonly cod_um_upv: string | null;
  /** Per second unit, if the row had such a price. */
  readonly valore_2_upv: Amount | null;
  readonly cod_um_2_upv: string | null;
  readonly sco1_upv: Amount | null;
  readonly sco2_upv: Amount | null;
  readonly sco3_upv: Amount | null;
  readonly sco4_upv: Amount | null;
  readonly sco5_upv: Amount | null;
  readonly sco6_upv: Amount | null;
  /** Its VAT, which says whether the price includes it. */
  readonly id_iva_upv?: string | null;
}

export interface Promotion {
  readonly id_listino_promo: string | null;
  readonly prezzo_promo: Amount | null;
  readonly cod_um_promo: string | null;
  readonly valore_2_promo: Amount | null;
  readonly cod_um_2_promo: string | null;
  readonly id_sconto_promo: string | null;
  readonly sco1_promo: Amount | null;
  readonly sco2_promo: Amount | null;
  readonly sco3_promo: Amount | null;
  readonly dt_inizio_promo: number | null;
  readonly dt_fine_promo: number | null;
}

export interface ChosenPrice {
  /** "S" if it is the price of the last sale. */
  readonly AHUPV: 'S' | 'N';
  readonly promo_attiva: boolean;
  readonly id_soggetto: string | null;
  readonly id_listino: string | null;
  /** Per first unit. */
  readonly prezzo: Amount | null;
  readonly cod_um: string | null;
  /** Per second unit. */
  readonly valore_2: Amount | null;
  /** "S" if the price per second unit counts in a row. */
  readonly tp_prezzo: 'P' | 'S';
  readonly cod_um_2: string | null;
  readonly id_sconto: string | null;
  readonly sco1: Amount;
  readonly sco2: Amount;
  readonly sco3: Amount;
  readonly sco4: Amount;
  readonly sco5: Amount;
  readonly sco6: Amount;
  readonly dt_inizio: number | null;
  readonly dt_fine: number | null;
  /** The net price, as text with the decimals of prices. Null without a price. */
  readonly prezzo_vis: string | null;
  /** The price before its discounts, if it has any. */
  readonly prezzo_no_sco: string | null;
  readonly cod_um_prz: string | null;
}

/** What the document already has of the article. */
export interface Ordered {
  readonly nr_righe: number | null;
  /** Only if it has exactly one row. */
  readonly id_rigo_app: number | null;
  readonly qta: Amount | null;
  readonly qt2?: Amount | null;
}

export interface Packaging {
  /** How many there are to choose from. */
  readonly nr_conf: number | null;
  readonly qta_base: Amount | null;
  readonly cod_conf: string | null;
  readonly oper_conf: string | null;
  readonly coeff_conf: Amount | null;
  readonly um_conf: string | null;
}

export interface Stock {
  readonly disp: Amount;
  readonly whenlog_disp: number;
  /** The warehouses that it was counted in, separated by commas. */
  readonly depositi: string;
  /** What will be available. */
  readonly disp_ccfda: Amount;
  readonly whenlog_disp_ccfda: number;
  readonly depositi_ccfda: string;
}

/** What the customer bought lately. */
export interface History {
  /** The quantity in the whole period. */
  readonly qta_righe_tot: Amount;
  /** That of the last purchase, and its document. */
  readonly qta_rigo: Amount;
  readonly last_id_rigo_app: number;
  readonly id_app: number;
  readonly nr_doc_erp: number | null;
  readonly cod_doc: string | null;
  readonly dt_ord: number | null;
  /** Older purchases don't count. */
  readonly since: number;
}
