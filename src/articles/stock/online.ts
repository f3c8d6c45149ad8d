// Asks the server for the newest stock while the user looks at articles.
import { big } from '#base/amount.ts';
import { recordOf } from '#base/reading.ts';
import { shared } from '#base/shared.ts';
import { changesOf } from '#base/table-changes.ts';
import { company, getIdDitta, setting } from '#core/company/company.ts';
import { asksForNewestStock, hasStockByDate } from '#core/company/selling.ts';
import { ServerError } from '#core/server/request.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { attempt } from '#ui/act.ts';
import type { Details, Source } from '#ui/source.ts';
import type { PricedArticle } from '../priced-article.ts';
import { storedStock, type StockTerms } from '../query/stock.ts';
import { idSMaga_alertDispOnlineFallita, idSMaga_checkIfDispOnline } from './pause.ts';
import { idSMaga_getAllColorsSqlLite, idSMaga_insDatiMagazzino, stockRows } from './rows.ts';
import { accountsOf, askForStock, idSyncMaga_checkDecadiByDitta, idSyncMaga_isAppAttivaMaga } from './server.ts';

/** Counts the user's answers to the question whether to pause. Requests that began before an answer don't ask again. */
const answers = shared(0);

/**
 * Downloads the newest stock of articles of the current company, in some warehouses or in all. The result is whether it has come. If the server
 * can't be reached, the user may pause these requests.
 */
export async function idSMaga_getDispOnline(db: Sql, articles: readonly string[], warehouses?: readonly string[]): Promise<boolean> {
  const { id, settings } = company.value;
  if (!idSyncMaga_isAppAttivaMaga(settings) || !idSMaga_checkIfDispOnline()) return false;
  const gedec = String(idSyncMaga_checkDecadiByDitta(settings));
  const before = answers.value;
  try {
    return await download(db, id, { articles, warehouses, gedec });
  } catch (error) {
    if (!(error instanceof ServerError)) throw error;
    if (error.refused || answers.value !== before) return false;
    await idSMaga_alertDispOnlineFallita(true);
    answers.value++;
    return false;
  }
}

type Warehouses = readonly string[] | undefined;

/** When the server was asked for the stock of an article. It leaves out warehouses that have none, so the stored rows alone don't tell. */
const asked = shared<ReadonlyMap<string, number>>(new Map());
const keyOf = (company: number, article: string, warehouses: Warehouses): string => [company, warehouses, article].join('|');

interface Wanted { readonly articles: readonly string[]; readonly warehouses: Warehouses; readonly gedec: string }

async function download(db: Sql, company: number, { articles, warehouses, gedec }: Wanted): Promise<boolean> {
  const accounts = await accountsOf(db, company);
  const depositi = warehouses?.map((code) => `${code},`).join('') ?? await idExt_getValoreCfgPropByCodice(db, 'ALLDEP', company);
  const { righe } = await askForStock(db, { aziende: String(company), artadd: articles.join(), depositi, gedec, ...accounts }, recordOf({ righe: stockRows }));
  asked.value = new Map([...asked.value, ...articles.map((article) => [keyOf(company, article, warehouses), Date.now()] as const)]);
  if (!righe) return false; // an empty list says more: all of them are sold out
  const rows = righe.filter(({ id_articolo }) => articles.includes(id_articolo));
  const accountsAsked = oneOf([...accounts.ccntArray, ...accounts.ccntDec.split(','), ...rows.map(({ cod_cont }) => cod_cont ?? '')]);
  const places = oneOf([...warehouses ?? [], ...rows.map(({ cod_dep }) => cod_dep)]);
  const soldOut = articles.filter((id) => !rows.some(({ id_articolo }) => id_articolo === id));
  await idSMaga_insDatiMagazzino(db, company, {
    rows, colours: await idSMaga_getAllColorsSqlLite(db, company),
    old: sql`id_articolo IN ${oneOf(articles)} AND ifnull(cod_cont, '') IN ${accountsAsked}
      AND ${warehouses ? sql`(cod_dep IN ${places} OR id_articolo IN ${onlyIn(places, company, soldOut)})` : sql`TRUE`}`, // other warehouses keep what they have
  });
  return true;
}

/** Those of some articles that only these warehouses had. If they are sold out, the total of all warehouses, "*", is old, too, unless nothing else was known. */
const onlyIn = (places: Query, company: number, articles: readonly string[]): Query => sql`(
  SELECT id_articolo FROM magazzino WHERE id_articolo IN ${oneOf(articles)} AND id_az_mrv = ${company} AND cod_dep <> '*'
  GROUP BY id_articolo HAVING min(cod_dep IN ${places}))`;

const MINUTE = 60_000;

/** Brings the stock of some articles up to date, as far as it is old. */
export async function idSMaga_aggiornaDispOnline(db: Sql, articles: readonly PricedArticle[], document: StockTerms | null): Promise<PricedArticle[]> {
  const warehouses = document && !hasStockByDate() ? document.depositi.map(({ cod }) => cod) : undefined;
  const recent = Date.now() - Number(setting('TVDIS') || 10) * MINUTE;
  const isOld = ({ id_articolo, whenlog_disp = 0, depositi = '' }: PricedArticle): boolean =>
    (asked.value.get(keyOf(getIdDitta(), id_articolo, warehouses)) ?? 0) < recent
    && (whenlog_disp < recent || !!warehouses?.some((code) => !depositi.split(',').includes(code)));
  const old = articles.filter(isOld).map(({ id_articolo }) => id_articolo);
  if (old.length === 0 || !await idSMaga_getDispOnline(db, old, warehouses)) return [...articles];
  const stock = new Map((await storedStock(db, old, document)).map((found) => [found.id_articolo, found]));
  return articles.map((article) => ({ ...article, ...stock.get(article.id_articolo) }));
}

/** A list of articles that can leave out those that are not available. */
interface Listed extends Pick<Source<PricedArticle>, 'tables' | 'details'> {
  page(offset: number, limit: number, onlyAvailable: boolean): Promise<PricedArticle[]>;
}

/** Adds the stock to what a list follows: when it changes, the shown articles get the new one. */
function withStock(db: Sql, details: Details<PricedArticle> | undefined, document: StockTerms | null): Details<PricedArticle> {
  const count = (): number => changesOf(['magazzino']);
  let known = count();
  return {
    tables: [...details?.tables ?? [], 'magazzino'],
    async changed(shown) {
      const now = count();
      const renewed = await details?.changed(shown) ?? [];
      if (now === known) return renewed;
      known = now;
      const others = shown.filter(({ id_articolo }) => !renewed.some((article) => article.id_articolo === id_articolo));
      const stock = new Map((await storedStock(db, others.map(({ id_articolo }) => id_articolo), document)).map((found) => [found.id_articolo, found]));
      const isNew = ({ id_articolo, disp, disp_ccfda }: PricedArticle): boolean => stock.get(id_articolo)?.disp !== disp || stock.get(id_articolo)?.disp_ccfda !== disp_ccfda;
      return [...renewed, ...others.filter(isNew).map((article) => ({ ...article, ...stock.get(article.id_articolo) }))];
    },
  };
}

const isAvailable = ({ disp, disp_ccfda = disp }: PricedArticle): boolean => disp_ccfda === undefined || big(disp_ccfda).gt(0);

/** The number of articles whose stock is asked for together when few are available. */
const MOST = 200;

interface Part { readonly from: number; readonly limit: number; readonly signal?: AbortSignal | undefined }

/** Reads a list from a place on until so many articles are available or nobody waits for them, and says where it has stopped. */
async function readAvailable(
  read: (offset: number, limit: number) => Promise<PricedArticle[]>, { from, limit, signal }: Part,
): Promise<{ records: PricedArticle[]; last: boolean; end: number }> {
  const records: PricedArticle[] = [];
  let [end, size, last] = [from, limit, false];
  while (records.length < limit && !last && !signal?.aborted) {
    const next = await read(end, size);
    const available = next.filter(isAvailable);
    records.push(...available);
    last = next.length < size;
    end += next.length;
    if (available.length < next.length / 2) size = MOST;
  }
  return { records, last, end };
}

/** Lists articles with their newest stock if the company wants this. Otherwise, and during a pause, the stored stock decides which ones are available. */
export function withNewestStock(db: Sql, { tables, details, page }: Listed, document: StockTerms | null, onlyAvailable: boolean): Source<PricedArticle> {
  if (!asksForNewestStock()) return { tables, details, page: (offset, limit) => page(offset, limit, onlyAvailable) };
  let isOnline = false;
  /** Where a page begins among all articles, by the number of available ones that are listed before it. */
  const starts = new Map([[0, 0]]);
  const withStockOfNow = (articles: readonly PricedArticle[]): Promise<PricedArticle[]> => idSMaga_aggiornaDispOnline(db, articles, document);
  return {
    tables: tables.filter((table) => table !== 'magazzino'), // which each page changes
    details: withStock(db, details, document),
    async page(offset, limit, signal) {
      if (offset === 0) isOnline = idSMaga_checkIfDispOnline(); // a pause changes nothing in the middle of a list
      if (!isOnline) return page(offset, limit, onlyAvailable);
      if (onlyAvailable) {
        const before = answers.value;
        const read = async (at: number, size: number): Promise<PricedArticle[]> => {
          const articles = await page(at, size, false);
          return answers.value === before ? withStockOfNow(articles) : articles;
        };
        const { records, last, end } = await readAvailable(read, { from: starts.get(offset)!, limit, signal });
        starts.set(offset + records.length, end);
        return { records, last };
      }
      const articles = await page(offset, limit, false);
      void attempt(() => withStockOfNow(articles)); // the user doesn't have to wait for the server
      return articles;
    },
  };
}
