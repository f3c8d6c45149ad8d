// Downloads the articles of a company, with their colours, sizes, units, barcodes and classes.
import { step } from '#base/failure.ts';
import { syncClasses } from '#core/classes/download.ts';
import type { Sql } from '#database/database.ts';
import { forzaSyncCodAlt } from '#database/flags.ts';
import { sql } from '#database/sql.ts';
import { removeOldPictures } from '../pictures/download.ts';
import { writeSizes } from '../variants.ts';
import { idBar_syncAlternativi } from './barcodes.ts';
import { changedArticles, type Known } from './changes.ts';
import { newArticles, newInDeliveries } from './new-articles.ts';
import { completeArticles } from './newcomers.ts';
import { idExtGetAnagraficaArticoliSync } from './older.ts';
import { removeArticles, removeDuplicates, storeArticles } from './store.ts';
import { idS_syncConvConf } from './units.ts';

/**
 * Downloads the articles that have changed since a time, or all. The articles themselves come last: after an interruption the stored ones are complete, and
 * the others are asked for again.
 */
export async function idArt_syncArticoli(db: Sql, company: number, since?: number): Promise<void> {
  await step('ARTN 2', removeDuplicates(db, company));
  const known = await step('ARTN 2', knownArticles(db, company));
  const { wanted, gone, download } = await changedArticles(db, company, known, since) ?? await idExtGetAnagraficaArticoliSync(db, company, known, since);
  if (wanted.length > 0) newArticles(company).value = true;
  if (wanted.some((id) => !known.has(id))) newInDeliveries(company).value = true;
  const needsAllCodes = forzaSyncCodAlt.value.includes(String(company)); // since an upgrade of the app
  await idS_syncConvConf(db, company);
  await idBar_syncAlternativi(db, company, needsAllCodes ? [...new Set([...known.keys(), ...wanted])] : wanted);
  await syncClasses(db, { area: 'art', company, objects: wanted, everyone: since ? [...known.keys()] : [] });
  await completeArticles(db, company, since ? wanted : wanted.filter((id) => !known.get(id)));
  const sizes = new Set<string>();
  await download(async (articles) => {
    for (const { ctpg, tag } of articles) {
      if (!ctpg || !tag || sizes.has(ctpg)) continue;
      await writeSizes(company, ctpg, tag);
      sizes.add(ctpg);
    }
    await step('ARTN 3', storeArticles(db, company, articles, !since));
  });
  await step('ARTN 1', removeArticles(db, company, gone));
  if (gone.length > 0) await step('ARTN 1', removeOldPictures(db, company));
  forzaSyncCodAlt.value = forzaSyncCodAlt.value.filter((id) => id !== String(company));
}

async function knownArticles(db: Sql, company: number): Promise<Known> {
  const articles = await db.select<{ id: string; visible: number }>(sql`
    SELECT id_articolo AS id, visibile_sn = 'S' AS visible FROM articoli WHERE id_az_mrv = ${company}`);
  return new Map(articles.map(({ id, visible }) => [id, visible === 1]));
}
