import type { Amount } from '#base/amount.ts';

/** What the server says of a company that the user works for. It leaves out what is empty; most members are settings, and codes.ts lists them. */
export interface CompanyRecord {
  readonly idaz: number;
  readonly errmsg?: string | null;
  readonly codDittaErp?: string;
  readonly decrizione?: string;
  readonly ambiente?: string;
  /** "S" for the default company. */
  readonly azdef?: string;
  /** The codes of its modules: "_RUBR|_CATA". */
  readonly apatt?: string;
  readonly lan?: string;
  readonly cascm?: readonly CategoryDiscount[];
  readonly cfgbcode?: readonly object[];
  readonly precompilate?: readonly object[];
  readonly tipi_pra?: readonly string[];
  readonly coll_relaz?: readonly CaseLink[];
  /** Icons for each area of the app, by their place on the server. */
  readonly imgcust?: readonly { readonly area: string; readonly imglist?: readonly { readonly path: string }[] }[];
  readonly [field: string]: unknown;
}

/** A discount of up to three percentages, by categories of customers and articles. */
interface CategoryDiscount {
  readonly cod_ditta: string;
  readonly cat_cli?: string;
  readonly cat_art?: string;
  readonly scm_1?: Amount;
  readonly scm_2?: Amount;
  readonly scm_3?: Amount;
  readonly data_ini?: number;
  readonly data_fin?: number;
  readonly id_listino_base?: number;
}

/** How one case belongs to another, in words from either side. */
export interface CaseLink { readonly id_pra_coll_relaz: number; readonly descriz_verso_1: string; readonly descriz_verso_2: string }

/** A member that is a text or a number, as text; empty when the server has none. */
export const textOf = (record: CompanyRecord, member: string): string => String((record[member] as string | number | null | undefined) ?? '');
