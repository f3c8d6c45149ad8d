import type { Amount } from '#base/amount.ts';
import { kept, ofTheApp, settingsFor, type Section } from '../setting-codes.ts';

/** What the server says of a company that the user works for. It leaves out what is empty; most members are settings, and setting-codes.ts lists them. */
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

/** Where the server's field is not the code in lower case, without "-". */
const fields: Readonly<Record<string, string>> = {
  nomeUtente: 'nomeUtente', cognomeUtente: 'cognomeUtente', PRGOR: 'progr', '-DIPAG': 'dpag', CASCM: 'cascm_pro',
  I18NPRCL1: 'I18NPRCL1', I18NPRCL2: 'I18NPRCL2',
};

/** The settings that a record brings for a section: those of the whole app, or the company's own. One without a value is to be removed. */
export function settingsOf(record: CompanyRecord, section: Section | undefined, owner: 'app' | 'company'): Record<string, string | null> {
  const settings: Record<string, string | null> = {};
  for (const group of settingsFor(section)) {
    for (const [code, otherwise] of Object.entries(group)) {
      const value = textOf(record, fields[code] ?? code.replace('-', '').toLowerCase()) || otherwise;
      if (value !== kept && ofTheApp.includes(code) === (owner === 'app')) settings[code] = value;
    }
  }
  return settings;
}
