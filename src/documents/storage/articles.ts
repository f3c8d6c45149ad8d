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

/** The date on which rows are delivered or, if they have several, what these are recognised by. Without rows there is none that others could take over. */
function deliveryOf(rows: readonly Row[]): number | string | null {
  const [date = '', ...others] = new Set(rows.map(({ dt_consegna }) => dt_consegna || null));
  return others.length > 0 ? md5(textOf(rows, ['id_articolo', 'dt_consegna'])) : date;
}

type Delivery = ReturnType<typeof deliveryOf> | undefined;

/** When all rows are delivered, and for each article what its rows are recognised by, and when these are delivered. Several dates belong to the goods. */
export type Articles = Readonly<{ delivery: Delivery } & Record<`goods ${string}`, string | undefined> & Record<`delivery of ${string}`, Delivery>>;

/** Rows without an article, which have only a text, count as one. */
const articleIn = ({ id_articolo }: Row): string => id_articolo || '';

export function articlesOf(rows: readonly Row[]): Articles {
  const articles = [...groupedBy(rows, articleIn)].flatMap(([article, own]) => {
    const delivery = deliveryOf(own);
    return [[`goods ${article}`, md5(textOf(own, typeof delivery === 'string' ? goodsWithDates : goods))], [`delivery of ${article}`, delivery]];
  });
  return Object.fromEntries([['delivery', deliveryOf(rows)], ...articles]) as Articles;
}

/** An order on one side, with the rows that say its content. */
export interface Whole<Content extends Articles = Articles> { readonly content: Content; readonly rows: readonly Row[] }

/**
 * Whether the office has taken out an article that the user has changed or taken out, too: it may have exchanged it for another one. Of the versions that the server
 * may have had, the latest comes first.
 */
export const areExchanged = (mine: Articles, there: Articles, [last, ...earlier]: readonly Articles[]): boolean =>
  Object.keys(last ?? {}).filter((name): name is `goods ${string}` => name.startsWith('goods '))
    .some((name) => !there[name] && mine[name] !== last![name] && earlier.every((version) => version[name]));

/** The rows that say what an order says `now`. Those of an article are all from one side. */
export function rowsOf(now: Articles, mine: Whole, there: Whole): Row[] {
  const [here, office] = [groupedBy(mine.rows, articleIn), groupedBy(there.rows, articleIn)];
  const rowsFor = (article: string): Row[] => {
    const theirs = office.get(article) ?? [];
    const rows = now[`goods ${article}`] === mine.content[`goods ${article}`] ? here.get(article) ?? [] : theirs;
    const isAdded = here.has(article) !== office.has(article); // then it is delivered with all others
    const date = isAdded && typeof now.delivery !== 'string' ? now.delivery : now[`delivery of ${article}`] ?? '';
    return rows.map((row, i) => ({
      ...row,
      id_rigo_mrv: theirs[i]?.id_rigo_mrv ?? null, id_rigo_erp: theirs[i]?.id_rigo_erp ?? null, // the server may have given its former ids to another row
      ...typeof date !== 'string' && { dt_consegna: date },
    }));
  };
  const merged = new Map([...here.keys(), ...office.keys()].map((article) => [article, rowsFor(article)]));
  return [...mine.rows, ...there.rows].flatMap((row) => merged.get(articleIn(row))!.splice(0, 1)); // each in the place of one of the same article
}
