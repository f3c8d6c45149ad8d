// Prepares the prices of the customer that a document is for.
import { idSMaga_checkDISTM } from '#articles/stock/gates.ts';
import { idCat_loadDivisaListino, priceContext } from '#catalogue/price-context.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

/** Prepares the addition of articles for a customer. If the stock is old and the user doesn't want to synchronise it, the answer is no. */
export async function idO_settaDatiPerInsArt(db: Sql, customer: string | null, name: string | null): Promise<boolean> {
  if (!await idSMaga_checkDISTM(db)) return false;
  await idO_preparaListiniPerInsArt(db, customer, name);
  return true;
}

/** Makes a customer the one whose prices are shown. */
export async function idO_preparaListiniPerInsArt(db: Sql, customer: string | null, name: string | null): Promise<void> {
  const [first] = await db.select<{ list: string }>(sql`
    SELECT id_listino AS list FROM sog_listini WHERE id_az_mrv = ${getIdDitta()} AND id_soggetto = ${customer} AND progressivo <> 0 ORDER BY progressivo LIMIT 1`);
  const list = first?.list ?? null;
  priceContext.value = { customer, name, list, ...await idCat_loadDivisaListino(db, list) };
}
