import type { Sql } from '#database/database.ts';
import { blockPerTabScm, syncListiniArtArray } from '#database/flags.ts';
import { idOrd_syncInfoListini } from '../price-lists.ts';
import { hasMatrix, idList_syncScm } from './discount-matrix.ts';
import { syncItemPrices, unfinished } from './item-prices.ts';

/** Downloads what has changed in the price lists of a company since a time, or everything. After an upgrade of the app everything may be needed once more. */
export async function syncPriceLists(db: Sql, company: number, since?: number): Promise<void> {
  const from = syncListiniArtArray.value.includes(company) ? undefined : since;
  const id = String(company);
  if (!since && await hasMatrix(db, company)) blockPerTabScm.value = [...new Set([...blockPerTabScm.value, id])]; // orders would lack discounts if this breaks off
  await idOrd_syncInfoListini(db, company);
  await syncItemPrices(db, company, from);
  await idList_syncScm(db, company, from);
  unfinished(company).value = 0;
  syncListiniArtArray.value = syncListiniArtArray.value.filter((id) => id !== company);
  blockPerTabScm.value = blockPerTabScm.value.filter((other) => other !== id);
}
