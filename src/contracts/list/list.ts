/*
 * Turns a filter, an order and an optional holder into a source that a list reads page by page
 * from the view vsg_contratti_hlv. The filter and the order are fixed when the source is made, so
 * a change of either needs a new source. The operations are read separately, as pairs of code and
 * description for a select field.
 */
import { step } from '#base/failure.ts';
import { currentKey } from '#contacts/current-key.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import { every, sql, type Query } from '#database/sql.ts';
import { begins } from '#database/text-search.ts';
import type { Options } from '#ui/fields/select-field.ts';
import type { Source } from '#ui/source.ts';
import { ofCompany } from '../of-company.ts';
import type { ContractFilter } from '../rules/contract-filter.ts';
import type { VsgContrattiHlvRow } from '../schema/rows.ts';

/** The columns by which the user can sort the contracts. */
export type SortedBy = 'dt_ord' | 'des_operazione' | 'cod_doc' | 'des_hotel_ord' | 'intestatario' | 'stato';

interface Wanted { readonly filter: ContractFilter; readonly sortedBy?: SortedBy | undefined; readonly holder?: SubjectKey | undefined }

/** The contracts of the current company that pass a filter, or only those of one holder. */
export function idContrHlv_getContrattiHlv(db: Sql, { filter, sortedBy, holder }: Wanted): Source<VsgContrattiHlvRow> {
  const own = ({ tipo, id }: SubjectKey): Query => sql`tp_intest = ${tipo} AND id_intest = ${String(id)}`;
  // The keys of the filter go into the SQL as column names, so each must be a column of the view.
  const narrowed = Object.entries(filter).map(([column, value]: [string, string]) => begins({ text: column, params: [] }, value));
  return {
    tables: ['contratti_hlv', 'per_hlv_hotel', 'per_hlv_ope', 'anasog'],
    // The company and the key of the holder are determined anew for each page. Many contracts can
    // share a date or a state, so id_app comes last to settle their order; without it, a contract
    // could appear on two pages or on none. For example, page(100, 50) gives the rows 101 to 150.
    page: (offset, limit) => step('0', db.select(sql`
      SELECT * FROM vsg_contratti_hlv WHERE ${every([ofCompany(getIdDitta()), holder && own(currentKey(holder)), ...narrowed])}
      ORDER BY ${sortedBy ? sql`${{ text: sortedBy, params: [] }},` : sql``} id_app LIMIT ${limit} OFFSET ${offset}`)),
  };
}

/** The operations that contracts and mandates are made for. */
export const operations = async (db: Sql): Promise<Options> =>
  (await db.select<{ cod_ope: string; descrizione: string }>(sql`SELECT cod_ope, descrizione FROM per_hlv_ope ORDER BY cod_ope`))
    .map(({ cod_ope, descrizione }) => [cod_ope, descrizione]);
