import type { CompanyRecord } from '#core/configuration/record.ts';
import type { AziendeRow } from '#database/rows.ts';

/** Whether two addresses lead to the same server, one with http and one with https. */
export const isSamePlace = (one: string, other: string): boolean => one.replace(/^https?/, '') === other.replace(/^https?/, '');

/** Whether a company on a server is one of the device. Its name may have changed, or its VAT number. */
const isOne = ({ id_az_mrv, cod_ditta, descr, p_iva }: AziendeRow, { idaz, texts }: CompanyRecord): boolean =>
  id_az_mrv === idaz && cod_ditta === texts.codDittaErp && (descr === texts.decrizione || Boolean(p_iva) && p_iva === texts.p_iva_azi);

/** The companies on a server that are also on the device. Without any, it is not the server that the data comes from. The user may have lost some, and got others. */
export const sameCompanies = (own: readonly AziendeRow[], there: readonly CompanyRecord[]): readonly AziendeRow[] =>
  own.filter((company) => there.some((record) => isOne(company, record)));
