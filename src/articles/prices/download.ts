import type { Sql } from '#database/database.ts';
import { blockPerTabScm, syncListiniArtArray } from '#database/flags.ts';
import { idOrd_syncInfoListini } from '../price-lists.ts';
import { idList_syncScm } from './discount-matrix.ts';
import { downloadMissingPrices, syncItemPrices, unfinished } from './item-prices.ts';
import { noteAllPrices, pricedLists } from './missing.ts';

/** Downloads what has changed in the price lists of a company since a time, or everything. After an upgrade of the app everything may be needed once more. */
export async function syncPriceLists(db: Sql, company: number, since?: number): Promise<void> {
  const from = syncListiniArtArray.value.includes(company) ? undefined : since;
  const used = await idOrd_syncInfoListini(db, company);
  const hasNewList = used.some((id) => !pricedLists(company).value.includes(id));
  await syncItemPrices(db, company, from);
  if (from && hasNewList) await downloadMissingPrices(db, company); // its prices may be years old
  await idList_syncScm(db, company, from);
  unfinished(company).value = 0;
  if (!from || hasNewList) await noteAllPrices(db, company, used);
  syncListiniArtArray.value = syncListiniArtArray.value.filter((id) => id !== company);
  blockPerTabScm.value = blockPerTabScm.value.filter((id) => id !== String(company));
}
