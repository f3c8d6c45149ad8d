// For whom prices are shown.
import { shared } from '#base/shared.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ListiniRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idO_setPrzum, idOrd_isDocInCorso } from '#documents/header.ts';

/** The customer, its first price list and what follows from the list. They are set and cleared together. */
export interface CatalogPriceContext extends ListTerms {
  readonly customer: string | null;
  readonly name: string | null;
  readonly list: string | null;
}

interface ListTerms {
  /** Empty for euros. */
  readonly currency: string;
  readonly vatIncluded: boolean;
  /** Whether the list has discounts of its own. If not, a customer gets those of the discount matrix. */
  readonly listDiscounts: boolean;
}

export const nobody: CatalogPriceContext = { customer: null, name: null, list: null, currency: '', vatIncluded: false, listDiscounts: false };

export const priceContext = shared(nobody);

/** Reads what follows from a price list. Without a document the list also decides in which unit prices are shown. */
export async function idCat_loadDivisaListino(db: Sql, list: string | null): Promise<ListTerms> {
  const [found] = await db.select<ListiniRow>(sql`
    SELECT * FROM listini WHERE id_listino = ${list} AND id_ditta = ${getIdDitta()} ORDER BY rowid DESC LIMIT 1`);
  if (!idOrd_isDocInCorso()) idO_setPrzum(found?.tpum === 'S' ? '2' : '1');
  const currency = found?.cod_divisa ?? '';
  return { currency: ['EU', 'EUR'].includes(currency) ? '' : currency, vatIncluded: found?.sn_iva === 'S', listDiscounts: found?.fl_scon === 'S' };
}
