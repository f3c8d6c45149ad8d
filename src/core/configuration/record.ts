import type { Amount } from '#base/amount.ts';
import { kept, ofTheApp, settingsFor, type Section } from '../setting-codes.ts';

/** A company as the server sends it. Empty members are left out. Most members are settings, which setting-codes.ts lists. */
export interface CompanyRecord {
  readonly idaz: number;
  readonly errmsg?: string | null;
  readonly codDittaErp?: string;
  readonly decrizione?: string;
  readonly ambiente?: string;
  /** "S" if this is the default company. */
  readonly azdef?: string;
  /** The codes of its modules: "_RUBR|_CATA". */
  readonly apatt?: string;
  readonly lan?: string;
  readonly cascm?: readonly CategoryDiscount[];
  readonly cfgbcode?: readonly object[];
  readonly precompilate?: readonly object[];
  readonly tipi_pra?: readonly string[];
  readonly coll_relaz?: readonly CaseLink[];
  /** The icons for each area of the app, with their paths on the server. */
  readonly imgcust?: readonly { readonly area: string; readonly imglist?: readonly { readonly path: string }[] }[];
  readonly [field: string]: unknown;
}

/** Up to three discounts in percent, for a category of customers and one of articles. */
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

/** A way to link two cases, described from either side. */
export interface CaseLink { readonly id_pra_coll_relaz: number; readonly descriz_verso_1: string; readonly descriz_verso_2: string }

/** Reads a text or number as text. It is empty when the server has sent none. */
export const textOf = (record: CompanyRecord, member: string): string => String((record[member] as string | number | null | undefined) ?? '');

/** The server's fields whose names are not simply the code in lower case, without "-". */
const fields: Readonly<Record<string, string>> = {
  nomeUtente: 'nomeUtente', cognomeUtente: 'cognomeUtente', PRGOR: 'progr', '-DIPAG': 'dpag', CASCM: 'cascm_pro',
  I18NPRCL1: 'I18NPRCL1', I18NPRCL2: 'I18NPRCL2',
};

/** The settings in a record that belong to a section, either those of the whole app or those of the company. Null means that the setting is deleted. */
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
