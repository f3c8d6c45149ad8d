// Asks the server what has happened to the articles of a company.
import { step } from '#base/failure.ts';
import { mapOf, recordOf, type Reader } from '#base/reading.ts';
import { visibleArticles } from '#core/configuration/stored.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { callServer, companySince } from '#core/server/calls.ts';
import { unanswered, type ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { articles, type ArticleRecord } from '../record.ts';

/** The stored articles by id. The value is true for those that screens show. */
export type Known = ReadonlyMap<string, boolean>;

export interface Changes {
  /** The ids of new and changed articles or, without a time, of all. */
  readonly wanted: readonly string[];
  /** The ids of the articles that the user may no longer see. */
  readonly gone: readonly string[];
  /** Downloads the wanted articles, block by block. */
  download(store: (articles: readonly ArticleRecord[]) => Promise<void>): Promise<void>;
}

/** The articles that the user may see. The value is true for those that have changed. A list in its place is a mistake, which would delete all articles. */
const visibleIds: Reader<Readonly<Record<string, boolean>>> = (sent, odd) => (Array.isArray(sent) ? undefined : mapOf(Boolean)(sent, odd));

/** Finds what has changed since a time. An older server does not know this call. The result is undefined then. */
export async function changedArticles(db: Sql, company: number, known: Known, since?: number): Promise<Changes | undefined> {
  const ask = async <T>(reader: Reader<T>, what: object): Promise<T> => {
    const { arti } = await callServer(db, 'res/mobile/Articoli/syncArticoli', { aziende: companySince(company, since), ...what }, 'articoli', recordOf({ arti: reader }));
    if (!arti) throw unanswered(); // without the ids all articles would be deleted
    return arti;
  };
  const visible = await step('ARTN 0', ask(visibleIds, { prop: 'S' }).catch((error: ServerError) => {
    if (error.status !== 404) throw error;
  }));
  if (!visible) return undefined;
  const missing = new Set(missingArticles(company, known));
  const wanted = Object.keys(visible).filter((id) => !since || visible[id] || !known.has(id) || missing.has(id));
  return {
    wanted,
    gone: [...known.keys()].filter((id) => !(id in visible)),
    download: (store) => inBlocks({
      label: 'mob.Load_LoadingArti', items: wanted, size: 500,
      ask: (ids) => step('ARTN 5', ask(articles, { prop: 'N', blocco: ids.join().replaceAll("'", "''") })), // the server puts them into a query
      store,
    }),
  };
}

/** The articles that the user may see, but that are not here or are hidden. Earlier versions of the app hid new articles until their prices had come. */
export const missingArticles = (company: number, known: Known): string[] =>
  (visibleArticles.value[company] ?? '').split(',').map((id) => id.trim()).filter((id) => id && !known.get(id));
