// What is agreed with a customer or prospect, as the server sends it and everyone reads it; and which columns hold it.
import type { CodPagVenRow, DestinatariRow, InfoComRow, IvaDivisioneRow, ScoRVenRow, ScoTVenRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';

type Texts<Names extends string> = { readonly [name in Names]?: string | null };

interface Percentages { readonly p1?: number; readonly p2?: number; readonly p3?: number; readonly descsconto?: string | null }

/** A missing member is empty. */
export interface CommercialInfo extends Texts<
  | 'cdp' | 'ddp' // payment
  | 'sogivid' | 'sogivcod' | 'sogivdes' // VAT
  | 'cds' | 'dds' | 'cdpo' | 'ddpo' | 'cdv' | 'ddv' // shipping, who pays for it, carrier
  | 'st1' | 'st2' | 'st3' | 'sr1' | 'sr2' | 'sr3' // discounts of documents and of their rows
  | 'coddiv' | 'cdep' | 'ddep' // currency and warehouse, of reference customers only
> {
  /** The customer; of a prospect, the customer whose terms he has. */
  readonly idsgg?: string | number;
  /** The prospect, when the terms are his. */
  readonly idProsp?: string | number;
  /** "S" when there is a dispute with the customer. */
  readonly blocco?: string | null;
  readonly agerif?: readonly Agent[];
  // what differs from one division of the company to the next: payment, discounts, VAT
  readonly cdplv?: readonly Texts<'cdp' | 'ddp' | 'dtd' | 'ded' | 'del'>[];
  readonly scttlv?: readonly (Texts<'dst' | 'ded' | 'del'> & { readonly ist?: string | number; readonly psclvt?: Percentages })[];
  readonly sctrlv?: readonly (Texts<'dsr' | 'ded' | 'del'> & { readonly isr?: string | number; readonly psclvr?: Percentages })[];
  readonly sogivdiv?: readonly (Texts<'ctd' | 'dstd' | 'cddv' | 'codiva' | 'deiva'> & { readonly idiva?: string | number | null })[];
}

export interface Agent { readonly cod: string; readonly rs1: string | null }

/** Where the goods of a customer go. */
export interface Consignees { readonly idsgg: string | number; readonly iddest: readonly Record<string, string | number | null>[] }

/** The columns of a table, each with the member that it holds. */
export type Columns = Readonly<Record<string, string>>;

export const termColumns: Columns = {
  id_sogg: 'idsgg', idProsp: 'idProsp', cod_pagamento: 'cdp', des_pagamento: 'ddp', iva_sogg: 'sogivid', cod_iva_sog: 'sogivcod', des_b_iva_sog: 'sogivdes',
  cod_spedizione: 'cds', des_spedizione: 'dds', cod_porto: 'cdpo', des_porto: 'ddpo', cod_vettore1: 'cdv', des_vettore1: 'ddv', blocco_contenzioso: 'blocco',
  id_sco_t_p1: 'st1', id_sco_t_p2: 'st2', id_sco_t_p3: 'st3', id_sco_r_p1: 'sr1', id_sco_r_p2: 'sr2', id_sco_r_p3: 'sr3',
} satisfies Partial<Record<keyof InfoComRow, keyof CommercialInfo>>;

const percentages = { p1: 'p1', p2: 'p2', p3: 'p3', descsconto: 'descsconto' };

/** The lists by division, each with its table; `nested` is the member of an element that holds its percentages. */
export const divisionLists = {
  cdplv: {
    table: sql`cod_pag_ven`, nested: undefined,
    columns: { cod_pagamento: 'cdp', des_pagamento: 'ddp', des_tpcls_div: 'dtd', des_div: 'ded', des_lv: 'del' } satisfies Partial<Record<keyof CodPagVenRow, string>>,
  },
  scttlv: {
    table: sql`sco_t_ven`, nested: 'psclvt',
    columns: { id_sconto_testa: 'ist', desc_sconto_t: 'dst', des_div: 'ded', des_lv: 'del', ...percentages } satisfies Partial<Record<keyof ScoTVenRow, string>>,
  },
  sctrlv: {
    table: sql`sco_r_ven`, nested: 'psclvr',
    columns: { id_sconto_rigo: 'isr', desc_sconto_r: 'dsr', des_div: 'ded', des_lv: 'del', ...percentages } satisfies Partial<Record<keyof ScoRVenRow, string>>,
  },
  sogivdiv: {
    table: sql`iva_divisione`, nested: undefined,
    columns: {
      cod_tpcls_div: 'ctd', des_tpcls_div: 'dstd', codice_div: 'cddv', id_iva: 'idiva', cod_iva: 'codiva', des_iva: 'deiva',
    } satisfies Partial<Record<keyof IvaDivisioneRow, string>>,
  },
} as const;

export const consigneeColumns: Columns = {
  id_destinatario: 'idd', id_soggetto_dest: 'idsd', cod_ditta: 'cdd', tp_soggetto: 'tps', cod_soggetto: 'cds', ragsoc_1: 'rs1', ragsoc_2: 'rs2',
  indirizzo: 'ind', cap: 'cap', localita: 'loc', prov: 'prov', nazione: 'naz', telefono_1: 'tel1', telefono_2: 'tel2', sn_attivo: 'sna',
  partita_iva: 'piva', cod_fiscale: 'cdf', cod_spedizione: 'cdsp', des_spedizione: 'desp', cod_vettore1: 'cdv', des_vettore1: 'ddv',
  cod_porto: 'cdp', des_porto: 'ddp', cod_agente: 'cda', des_agente: 'dda', note: 'not', sn_default: 'snd', cod_indir: 'cdi',
} satisfies Partial<Record<keyof DestinatariRow, string>>;
