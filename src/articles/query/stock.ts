// What the warehouses have of an article, as parts of a statement that reads the article as `a`.
import { getIdDitta, setting } from '#core/company/company.ts';
import { hasSeasonalColours, hasStockByDate } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import type { PriceContext, Stock } from '../priced-article.ts';

/** What the stock of a document depends on. */
export type StockTerms = Pick<PriceContext, 'depositi' | 'dt_fi_cons' | 'cod_ese_stag'>;

/** The rows of an account that count. Without a document every warehouse does; the total "*" then stands in for warehouses that are not listed one by one. */
const rowsOf = (account: string, document: StockTerms | null): Query => {
  const dated = hasStockByDate();
  const kind = dated ? 'I' : 'V';
  const warehouses = !document
    ? sql`(cod_dep <> '*' OR NOT EXISTS (
        SELECT 1 FROM magazzino o WHERE o.id_articolo = a.id_articolo AND o.id_az_mrv = a.id_az_mrv AND o.cod_cont = ${account} AND o.tpum = ${kind} AND o.cod_dep <> '*'))`
    : dated ? sql`cod_dep = '*'` : sql`cod_dep IN ${oneOf(document.depositi.map(({ cod }) => cod))}`;
  const inTime = dated && document?.dt_fi_cons ? sql`AND ifnull(dt_inizio, 0) <= ${document.dt_fi_cons}` : sql``;
  const ofSeason = document && hasSeasonalColours() ? sql`AND EXISTS (
    SELECT 1 FROM art_colori c WHERE c.id_articolo = a.id_articolo AND c.id_az_mrv = a.id_az_mrv AND c.cod_esercizio = ${document.cod_ese_stag} AND c.id_colore IS m.id_colore)` : sql``;
  return sql`FROM magazzino m
    WHERE m.id_articolo = a.id_articolo AND m.id_az_mrv = a.id_az_mrv AND um = a.um_v AND cod_cont = ${account} AND tpum = ${kind} AND ${warehouses} ${inTime} ${ofSeason}`;
};

/** The sum of an account, without the traces that floating point leaves. */
const sumOf = (rows: Query): Query => sql`(SELECT round(total(valore), 6) ${rows})`;

const columnsOf = (rows: Query, suffix: Query): Query => sql`,
  ${sumOf(rows)} AS disp${suffix},
  (SELECT ifnull(min(whenlog), 0) ${rows}) AS whenlog_disp${suffix},
  (SELECT ifnull(group_concat(DISTINCT cod_dep), '') ${rows}) AS depositi${suffix}`;

/** The account of what will be available, if the company has one besides that of the stock on hand. */
const future = (): string => (setting('CCFDA') === setting('ESIST') ? '' : setting('CCFDA'));

/** The columns of `Stock`, each after a comma. A company without an account lacks its columns. */
export const stockColumns = (document: StockTerms | null): Query => sql`
  ${setting('ESIST') ? columnsOf(rowsOf(setting('ESIST'), document), sql``) : sql``}
  ${future() ? columnsOf(rowsOf(future(), document), sql`_ccfda`) : sql``}`;

/** Whether an article is available, or will be if the company has an account for this. Without any account all articles are. */
export function isAvailable(document: StockTerms | null): Query {
  const account = future() || setting('ESIST');
  return account ? sql`${sumOf(rowsOf(account, document))} > 0` : sql`TRUE`;
}

/** The stored stock of some articles, as the lists of articles show it. */
export const storedStock = (db: Sql, articles: readonly string[], document: StockTerms | null): Promise<({ readonly id_articolo: string } & Partial<Stock>)[]> =>
  db.select(sql`SELECT a.id_articolo ${stockColumns(document)} FROM articoli a WHERE a.id_az_mrv = ${getIdDitta()} AND a.id_articolo IN ${oneOf(articles)}`);
