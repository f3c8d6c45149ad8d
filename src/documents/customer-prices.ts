import { idCat_loadDivisaListino, priceContext } from '#catalogue/price-context.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

/** Makes a customer the one whose prices are shown. */
export async function idO_preparaListiniPerInsArt(db: Sql, customer: string | null, name: string | null): Promise<void> {
  const [first] = await db.select<{ list: string }>(sql`
    SELECT id_listino AS list FROM sog_listini WHERE id_az_mrv = ${getIdDitta()} AND id_soggetto = ${customer} AND progressivo <> 0 ORDER BY progressivo LIMIT 1`);
  const list = first?.list ?? null;
  priceContext.value = { customer, name, list, ...await idCat_loadDivisaListino(db, list) };
}
