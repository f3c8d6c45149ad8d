// Asks an older server what has happened to the articles of a company. It sends all of them in one reply.
import { step } from '#base/failure.ts';
import { recordOf } from '#base/reading.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { callServer, companySince, listFromServer } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { articles as articleList, olderArticles, type ArticleRecord } from '../record.ts';
import { writeSizes } from '../variants.ts';
import { missingArticles, type Changes, type Known } from './changes.ts';

/** Finds what has changed since a time. Articles that the user may see only now have not changed, so they are asked for by their ids. */
export async function idExtGetAnagraficaArticoliSync(db: Sql, company: number, known: Known, since?: number): Promise<Changes> {
  const payload = { aziende: companySince(company, since), opec: 'getArt' };
  const sent = await step('ARDT - 0', listFromServer(db, 'GetCatalogs', payload, 'arts', olderArticles));
  const articles = sent.filter(({ dar, tpm }) => dar && tpm !== 'C');
  const ids = new Set(articles.map(({ ida }) => ida));
  const deleted = new Set(sent.filter(({ tpm }) => tpm === 'C').map(({ ida }) => ida));
  const missing = since ? missingArticles(company, known).filter((id) => !ids.has(id) && !deleted.has(id)) : [];
  return {
    wanted: [...ids, ...missing],
    gone: [...known.keys()].filter((id) => (since ? deleted.has(id) : sent.length > 0 && !ids.has(id))),
    async download(store) {
      for (const { ctpg, tag, dar } of sent) if (!dar && ctpg && tag) await writeSizes(company, ctpg, tag); // an article without a name only brings its sizes
      await inBlocks({ label: 'mob.Load_LoadingArti', items: articles, size: 500, ask: async (articles) => articles, store });
      await inBlocks({ label: 'mob.Load_AllineaArt', items: missing, size: 200, ask: (ids) => step('Art - 5', askFor(db, company, ids)), store });
    },
  };
}

async function askFor(db: Sql, company: number, ids: readonly string[]): Promise<readonly ArticleRecord[]> {
  const payload = { aziende: String(company), area: 'art', idarts: ids.join() };
  const { art } = await callServer(db, 'res/mobile/RestMobile/getArts', payload, 'resarts', recordOf({ art: articleList }));
  if (!art) throw unanswered();
  return art;
}
