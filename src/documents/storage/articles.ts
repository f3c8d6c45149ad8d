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

/** What the rows of each article are recognised by, and when they are delivered. Several dates belong to the rows. Under "" is the delivery of all. */
export interface Articles {
  readonly goods: Readonly<Record<string, string | undefined>>;
  readonly delivery: Readonly<Record<string, ReturnType<typeof deliveryOf> | undefined>>;
}

/** A row without an article is recognised by its text. */
const articleIn = ({ id_articolo, cod_art, des_artsos, note }: Row): string => id_articolo || cod_art || des_artsos || note || '';

export function articlesOf(rows: readonly Row[]): Articles {
  const articles = [...groupedBy(rows, articleIn)];
  return {
    goods: Object.fromEntries(articles.map(([article, own]) => [article, md5(textOf(own, typeof deliveryOf(own) === 'string' ? goodsWithDates : goods))])),
    delivery: Object.fromEntries([['', rows] as const, ...articles].map(([article, own]) => [article, deliveryOf(own)])),
  };
}

/** An order, or the server's copy. */
interface Side { readonly content: Articles; readonly rows: readonly Row[] }

/** Puts together the rows that say what an order says `now`. Those that stay as they are on the device have their local ids. */
export function rowsOf(now: Articles, mine: Side, there: Side): Row[] {
  const [here, office] = [groupedBy(mine.rows, articleIn), groupedBy(there.rows, articleIn)];
  const rowsFor = (article: string): Row[] => {
    const theirs = office.get(article) ?? [];
    const rows = now.goods[article] === mine.content.goods[article] ? here.get(article) ?? [] : theirs;
    const { '': ofAll, [article]: own = '' } = now.delivery;
    const date = typeof ofAll === 'string' ? own : ofAll;
    return rows.map((row, i) => ({
      ...row, id_rigo_mrv: theirs[i]?.id_rigo_mrv ?? null, // the server may have given its former id to another row
      ...typeof date !== 'string' && date !== (row.dt_consegna || null) && { dt_consegna: date, id_rigo_app: undefined },
    }));
  };
  const merged = new Map(Object.keys(now.goods).map((article) => [article, rowsFor(article)]));
  return [...mine.rows, ...there.rows].flatMap((row) => merged.get(articleIn(row))?.splice(0, 1) ?? []); // each in the place of one of the same article
}
