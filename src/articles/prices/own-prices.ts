// The prices that are agreed with single customers. They leave the device with their customer.
import { stored } from '#base/shared.ts';
import { getJsonLastSyncroDate } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { downloadMissingPrices } from './item-prices.ts';

/** The customers whose prices were deleted with them. */
const gone = (company: number) => stored<readonly string[]>(`goneWithPrices_${company}`, []);

/** Deletes the prices of customers that leave the address book. */
export async function removeOwnPrices(db: Sql, company: number, customers: readonly string[]): Promise<void> {
  const own = sql`listini_art WHERE id_az_mrv = ${company} AND id_soggetto IN ${oneOf(customers)}`;
  const owners = await db.select<{ id: string }>(sql`SELECT DISTINCT id_soggetto AS id FROM ${own}`);
  gone(company).value = [...new Set([...gone(company).value, ...owners.map(({ id }) => id)])];
  await db.run(sql`DELETE FROM ${own}`);
}

/**
 * Downloads the prices of customers that come back. The server can't be asked for those of a customer, and the ordinary download brings only what has changed:
 * so this one brings all that are missing. Before the first download of all prices there is nothing to do.
 */
export async function restoreOwnPrices(db: Sql, company: number, customers: readonly string[]): Promise<void> {
  const others = gone(company).value.filter((id) => !customers.includes(id));
  if (others.length === gone(company).value.length) return;
  if (getJsonLastSyncroDate()[`${company}|_LIST`]) await downloadMissingPrices(db, company);
  gone(company).value = others;
}
