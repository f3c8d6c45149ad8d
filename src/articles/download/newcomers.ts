// Downloads the pictures and prices of single articles.
import { step } from '#base/failure.ts';
import { asCode, listOf, recordOf, type Reader } from '#base/reading.ts';
import { getJsonLastSyncroDate } from '#core/last-sync.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { arePicturesLater, downloadPictures, pictureList, type Picture } from '../pictures/download.ts';
import { downloadItemPrices } from '../prices/item-prices.ts';

/** One id or several. */
const priceIds: Reader<readonly string[]> = (sent, odd) => listOf(asCode)([sent].flat(), odd);

/**
 * The downloads of pictures and prices ask only for what has changed since the last time. So articles that come later get theirs here, however old these
 * are. Before the first download of all pictures or prices there is nothing to do.
 */
export async function completeArticles(db: Sql, company: number, articles: readonly string[]): Promise<void> {
  const ask = <T>(area: string, ids: readonly string[], reader: Reader<T>): Promise<T> =>
    callServer(db, 'res/mobile/RestMobile/getArts', { aziende: String(company), appco: undefined, area, idarts: ids.join() }, 'resarts', reader);
  const times = getJsonLastSyncroDate();
  const needsPictures = times[`${company}|_IMAG`] && !await arePicturesLater(db, company);
  const [pictures, prices]: [Picture[], string[]] = [[], []];
  await inBlocks({
    label: 'mob.Load_AllineaImg', items: needsPictures ? articles : [], size: 100, atOnce: 6,
    ask: (ids) => step('Art - 6', ask('img', ids, recordOf({ img: pictureList }))),
    async store({ img = [] }) { pictures.push(...img); },
  });
  await downloadPictures(db, company, pictures);
  await inBlocks({
    label: 'mob.Load_AllineaLis', items: times[`${company}|_LIST`] ? articles : [], size: 10, atOnce: 6,
    ask: (ids) => step('Art - 7', ask('lis', ids, recordOf({ lis: listOf(recordOf({ uni: priceIds })) }))),
    async store({ lis = [] }) { prices.push(...lis.flatMap(({ uni = [] }) => uni)); },
  });
  await downloadItemPrices(db, company, prices, 500);
}
