// A row of a document that is being written.
import type { Amount } from '#base/amount.ts';
import type { OfferedPackaging } from '#articles/packagings.ts';
import type { Candidates } from '#articles/priced-article.ts';
import type { Deliveries } from '#articles/stock/delivery-dates.ts';
import type { AvailabilityByDate, AvailabilityEntry } from '#articles/stock/rules/arrivals.ts';

export type { AvailabilityEntry };

/** A plain row has one article with at most one colour and one size. The other kind has several colours, each of which becomes a row of the document. */
export type DocumentRowDraft = PlainDraft | ColourDraft;

export const hasColours = (draft: DocumentRowDraft): draft is ColourDraft => 'qtaColTag' in draft;

type Flag = 'S' | 'N';

/** "N": sold. "O" and "B": given away; with "O" the customer pays the VAT. */
export type Movement = 'N' | 'O' | 'B';

interface Draft {
  /** Null for a new row. */
  readonly id_rigo_app: number | null;
  readonly id_testa_app: number;
  readonly id_testa_mrv: number | null;
  readonly id_articolo: string;
  readonly cod_art: string;
  readonly des_art: string;
  /** The description that the user has typed in its place. */
  readonly des_artsos: string;
  readonly note: string;
  readonly cod_um: string | null;
  readonly qta: Amount;
  /** The price per first unit. */
  readonly unitario: Amount | null;
  readonly id_iva: string | null;
  readonly des_iva: string;
  readonly nuovaRiga: boolean;
}

export interface PlainDraft extends Draft, Partial<Candidates>, Partial<Variant>, Partial<Deliveries> {
  /** The unit of sale. A price that names no unit is for this one. */
  readonly um_v?: string | null;
  readonly cod_um2: string | null;
  readonly qt2: Amount;
  readonly unitario2: Amount | null;
  /** "S" if the price is per second unit. */
  readonly tp_prezzo: 'P' | 'S';
  /** From the first unit to the second: "*" multiplies. Without a coefficient there is no conversion. */
  readonly operatore_um: '*' | '/';
  readonly coeff_um: Amount | null;
  /** "C": counted in the first unit. "L" and "Z": the two quantities don't depend on each other. These and "X" can be packed. */
  readonly tp_qta: string;
  readonly p1: Amount;
  readonly p2: Amount;
  readonly p3: Amount;
  readonly p4: Amount;
  readonly p5: Amount;
  readonly p6: Amount;
  readonly tp_movimento: Movement;
  readonly dt_consegna: number | null;
  readonly cod_dep: string | null;
  readonly des_dep: string;
  /** The packagings to choose from, and the chosen one with its number. */
  readonly confezioni: readonly OfferedPackaging[];
  readonly cod_conf: string;
  readonly des_conf: string;
  readonly oper_conf: '*' | '/';
  readonly coeff_conf: Amount;
  readonly qta_conf: Amount;
  readonly promo_attiva: boolean;
  /** The stored row as it was opened. What is still the same is not written again. */
  readonly opened?: PlainDraft;
}

/** The colour and size of a plain row, found by a barcode. */
interface Variant extends Pick<ColourEntry, 'cod_colore' | 'des_colore' | 'bloccato' | 'sn_sempre_ord' | 'consegne'> {
  readonly id_colore: string | null;
  readonly sn_colore: Flag;
  readonly cod_tp_taglia: string | null;
  readonly id_taglia: string | null;
  readonly cod_taglia: string | null;
}

export interface ColourDraft extends Draft {
  readonly qtaColTag: readonly ColourEntry[];
  /** What a new entry of a colour begins with, by the colour's id. */
  readonly colDefault: Readonly<Record<string, ColourTerms>>;
  /** The stored rows as they were opened. What is still the same is not written again. */
  readonly opened?: ColourDraft;
}

interface ColourTerms {
  readonly cod_colore: string;
  readonly des_colore: string;
  readonly var_col?: string | null;
  readonly prezzo: Amount;
  /** The unit that the price is for, if not that of the article. */
  readonly cod_um?: string | null;
  readonly sco1: Amount;
  readonly sco2: Amount;
  readonly sco3: Amount;
  /** With some rules the customer's discounts follow those of the price. */
  readonly others?: Readonly<Record<'p4' | 'p5' | 'p6', Amount | null>>;
  readonly dt_cons?: number | null;
  readonly tp_movimento: Movement;
  /** "S": it can't be ordered. "G": it is stored, and its quantities can't be changed. */
  readonly bloccato?: Flag | 'G';
  /** "S" if it can be ordered whatever is available. */
  readonly sn_sempre_ord?: Flag;
  /** What is available, by size and by date. */
  readonly consegne?: Readonly<Record<string, readonly AvailabilityEntry[]>>;
  readonly consegnePerData?: AvailabilityByDate[string];
}

/** One colour, which becomes a row of the document. An article without colours has one entry with the colour "0". */
export interface ColourEntry extends ColourTerms, Partial<Deliveries> {
  /** Its place in the list. */
  readonly id_array: number;
  readonly id_rigo_app: number | null;
  readonly id_colore: string;
  /** By the size's id. Without sizes there is only "qta". */
  readonly taglie: Readonly<Record<string, { readonly qta: Amount; readonly nuovaRiga: boolean }>>;
  readonly qtaTot: Amount;
  readonly nuovaRiga: boolean;
  /** "S" if the list doesn't show it. */
  readonly hidden?: Flag;
  /** Whether the user sees it first, with its terms. */
  readonly selezionato?: boolean;
}
