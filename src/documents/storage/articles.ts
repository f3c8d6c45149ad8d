// What the rows of an order say, article by article.
import { md5 } from 'js-md5';
import { groupedBy } from '#base/grouped.ts';
import type { Row } from './record.ts';

const goods = [
  'id_articolo', 'id_colore', 'qta', 'qt2', 'cod_um', 'cod_um2', 'unitario', 'p1', 'p2', 'p3', 'p4', 'p5', 'p6', 'id_iva', 'des_artsos', 'note', 'tp_movimento', 'tp_prezzo',
  'cod_conf', 'cod_dep', 'taglie',
] as const satisfies readonly (keyof Row)[];
const goodsWithDates = [...goods, 'dt_consegna'] as const;

/** What rows say in some columns, or in all. A server need not keep the order of the rows and sizes that it gets. */
export const textOf = (rows: readonly Row[], columns: readonly (keyof Row)[] = goodsWithDates): string =>
  rows.map((row) => JSON.stringify(columns.map((column) =>
    (column === 'taglie' ? row.taglie.map(({ id_taglia, qta }) => JSON.stringify([id_taglia, qta])).toSorted() : row[column] || null)))).toSorted().join();

/** The date on which rows are delivered. Several dates are noted as a text that they are recognised by, and without rows it is an empty text. */
type Delivery = number | string | null;

function deliveryOf(rows: readonly Row[]): Delivery {
  const [date = '', ...others] = new Set(rows.map(({ dt_consegna }) => dt_consegna || null));
  return others.length > 0 ? md5(textOf(rows, ['id_articolo', 'dt_consegna'])) : date;
}

/** When all rows are delivered. Of each article, `goods …` is what its rows are recognised by, and `delivery of …` is when they are delivered. */
export type Articles = Readonly<Record<'delivery' | `goods ${string}` | `delivery of ${string}`, Delivery | undefined>>;

/** Rows without an article, which have only a text, count as one. */
const articleOf = ({ id_articolo }: Row): string => id_articolo || '';

export function articlesOf(rows: readonly Row[]): Articles {
  const articles = [...groupedBy(rows, articleOf)].flatMap(([article, own]) => {
    const delivery = deliveryOf(own);
    const columns = typeof delivery === 'string' ? goodsWithDates : goods; // several dates belong to their rows
    return [[`goods ${article}`, md5(textOf(own, columns))], [`delivery of ${article}`, delivery]];
  });
  return { delivery: deliveryOf(rows), ...Object.fromEntries(articles) };
}

/** What an order says, with its rows. */
export interface WithRows<Content> { readonly content: Content; readonly rows: readonly Row[] }

const goodsOf = (articles: Articles): (keyof Articles)[] => (Object.keys(articles) as (keyof Articles)[]).filter((name) => name.startsWith('goods '));

/** Whether the server has an article as only a version that was sent has it. So the version has arrived, although there was no answer. */
export const hasArrived = (sent: Articles, before: Articles, there: Articles): boolean =>
  goodsOf(sent).some((name) => there[name] === sent[name] && sent[name] !== before[name]);

/** Whether the office may have exchanged an article that the user has changed or taken out. Of the versions that the server may have had, the latest comes first. */
export const isArticleExchanged = (mine: Articles, there: Articles, [last, ...earlier]: readonly Articles[]): boolean =>
  last !== undefined && goodsOf(last).some((name) => !there[name] && mine[name] !== last[name] && earlier.every((version) => version[name]));

/** The rows that say what an order says `now`. Those of an article are all from one side. */
export function mergedRows(now: Articles, mine: WithRows<Articles>, there: WithRows<Articles>): Row[] {
  const [myRows, theirRows] = [groupedBy(mine.rows, articleOf), groupedBy(there.rows, articleOf)];
  const rowsOf = (article: string): Row[] => {
    const [own = [], theirs = []] = [myRows.get(article), theirRows.get(article)];
    const isAdded = own.length === 0 || theirs.length === 0; // then it is delivered with all others
    const { delivery: ofAll, [`delivery of ${article}` as const]: delivery = '' } = now;
    const date = isAdded && typeof ofAll !== 'string' ? ofAll : delivery;
    const rows = now[`goods ${article}`] === mine.content[`goods ${article}`] ? own : theirs;
    return rows.map((row, i) => ({
      ...row,
      id_rigo_mrv: theirs[i]?.id_rigo_mrv ?? null, id_rigo_erp: theirs[i]?.id_rigo_erp ?? null, // the server may have given its former ids to another row
      ...typeof date !== 'string' && { dt_consegna: date },
    }));
  };
  const merged = new Map([...myRows.keys(), ...theirRows.keys()].map((article) => [article, rowsOf(article)]));
  return [...mine.rows, ...there.rows].flatMap((row) => merged.get(articleOf(row))!.splice(0, 1)); // each in the place of one of the same article
}
