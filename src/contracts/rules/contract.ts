// A contract while it is drawn up: the sale of quotas ("C"), or a mandate to sell a customer's quota again ("M").
import type { Amount } from '#base/amount.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import type { PerHlvMatriceRow, VsgContrattiHlvRow, VsgContrHlvRRow } from '../schema/rows.ts';

/** Where a contract is signed unless the user enters another place. */
export const USUAL_PLACE = 'Milano';

type Given<T> = { readonly [Field in keyof T]?: T[Field] };

/** What the matrix says about the contract's hotel and operation. */
export type MatrixValues = Pick<PerHlvMatriceRow, 'listino_vendita' | 'rogitato_SN' | 'cod_contratto' | 'cod_doc_inf' | 'cod_all_perm' | 'cod_patto_riacq'
  | 'over_price' | 'minus_price' | 'cod_doc_privacy' | 'cod_ord_bon' | 'cod_sepa_alb' | 'cod_sepa_immob' | 'sco_max_cant' | 'prom_commer'
  | 'premio_age_operazione' | 'sco_pag_SN' | 'delta_min_promo'>;

/** A quota in a contract, which is a suite for a period. */
export interface QuotaRow extends Omit<Given<VsgContrHlvRRow>, 'tipo_riga' | 'prezzo' | 'p1'> {
  /** "A" if it is bought, "V" if it is traded in or sold again. */
  readonly tipo_riga: 'A' | 'V';
  readonly prezzo: Amount;
  /** The discount of its hotel, in percent. */
  readonly p1: Amount;
  /** The price that a typed one is compared with. */
  readonly prezzo_originale?: Amount;
  /** Its share when the trade-in is worth more than is recognised. 0 is such a share, too. */
  readonly prezzo_abbattuto?: Amount | null;
  readonly anno_prima_consegna?: number;
}

/** An instalment of the payment plan. */
export interface PaymentPlanRow {
  /** Its day, as the midnight in milliseconds. */
  readonly dscadmilli: number;
  readonly iscad: Amount;
  readonly cod_tp_pag: string | null;
  /** The way of payment that belongs to the payment code, with its description. */
  readonly cod_tp_pag_orig: string | null;
  readonly des_tp_pag_orig?: string | null;
  /** "S" for a down payment of a plan that the user has made. */
  readonly sn_acconto?: 'S' | 'N';
}

export interface ContractData extends Omit<Given<VsgContrattiHlvRow>, 'tipo_vendita'>, Given<MatrixValues> {
  readonly tipo_vendita: 'C' | 'M';
  /** The quotas that are bought. */
  readonly righeAcq: readonly QuotaRow[];
  /** The quotas that are traded in or, in a mandate, sold again. */
  readonly righeVen: readonly QuotaRow[];
  /** The payment plan, once there is one. */
  readonly righePag?: readonly PaymentPlanRow[] | null;
  /** The holder, and the one who gets the invoices, as they are in the address book. */
  readonly dati_intest?: VsgAnasogRow | undefined;
  readonly dati_sogfat?: VsgAnasogRow | undefined;
  /** The names of the photos of their identity documents. */
  readonly photos?: readonly string[];
  /** The notes with which the contract was last sent or mailed. */
  readonly note_riepilogative?: string | null;
  /** The agent who sells for the company. */
  readonly cod_agente?: string | undefined;
  /** The town of the user's site. Only with a site there is a discount for it. */
  readonly CANTHV?: string | null;
  /** The taxable sale less the trade-in, and less the net amount of the traded-in contracts. */
  readonly totDelta?: Amount;
  readonly totDelta2?: Amount | 'Non Calcolabile';
}

/** Whether a quota is bought. Otherwise it is traded in or, in a mandate, sold again. */
export const isBought = ({ tipo_riga }: Pick<QuotaRow, 'tipo_riga'>): boolean => tipo_riga === 'A';

/** Whether the quotas that are traded in or sold again have a deed. Without one the code is "RN". It is empty if both kinds are accepted. */
export const isDeeded = ({ rogitato_SN }: Pick<ContractData, 'rogitato_SN'>): boolean => rogitato_SN === 'RR';

/** Whether a contract is a mandate to sell the customer's quota again. */
export const isMandate = ({ tipo_vendita }: Pick<ContractData, 'tipo_vendita'>): boolean => tipo_vendita === 'M';
