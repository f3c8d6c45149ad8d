// Asks an older server what has happened to the articles of a company. It sends all of them in one reply.
import { step } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { callServer, companySince, listFromServer } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { ArticleRecord } from '../record.ts';
import { writeSizes } from '../variants.ts';
import { missingArticles, type Changes, type Known } from './changes.ts';

interface OlderRecord extends ArticleRecord {
  /** What happened to the article: I added, M changed, C deleted. */
  readonly tpm?: string;
}

/** Finds what has changed since a time. Articles that the user may see only now have not changed, so they are asked for by their ids. */
export async function idExtGetAnagraficaArticoliSync(db: Sql, company: number, known: Known, since?: number): Promise<Changes> {
  const payload = { aziende: companySince(company, since), opec: 'getArt' };
  const sent = lastOfEach(await step('ARDT - 0', listFromServer<OlderRecord>(db, 'GetCatalogs', payload, 'arts')), ({ ida }) => String(ida));
  const articles = sent.filter(({ dar, tpm }) => dar && tpm !== 'C');
  const ids = new Set(articles.map(({ ida }) => String(ida)));
  const deleted = new Set(sent.filter(({ tpm }) => tpm === 'C').map(({ ida }) => String(ida)));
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
  const { art } = await callServer<{ art: ArticleRecord[] }>(db, 'res/mobile/RestMobile/getArts', payload, 'resarts');
  if (!art) throw unanswered();
  return art;
}
