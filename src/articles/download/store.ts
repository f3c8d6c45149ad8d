// Stores articles that the server has sent, and deletes those that it no longer lists.
import { lastOfEach } from '#base/last-of-each.ts';
import { removeClassesOf } from '#core/classes/download.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { ArticoliRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import type { ArticleRecord } from '../record.ts';
import { articleColours, articleRow } from '../rules/article-row.ts';

/** Stores articles with their colours, and replaces those that are there. In a full download an article without colours loses those that it had. */
export async function storeArticles(db: Sql, company: number, sent: readonly ArticleRecord[], full: boolean): Promise<void> {
  const articles = new Map(sent.map((article) => [article.ida, article]));
  const colours = new Map([...articles].map(([id, article]) => [id, articleColours(company, article) ?? (full ? [] : undefined)]));
  const named = lastOfEach([...articles.values()].flatMap(({ car }) => car ?? []), ({ idc }) => idc);
  await db.transaction(async (db) => {
    const known = await db.select<Pick<ArticoliRow, 'id' | 'id_articolo' | 'whenlog_img'>>(sql`
      SELECT id, id_articolo, whenlog_img FROM articoli WHERE id_az_mrv = ${company} AND id_articolo IN ${oneOf([...articles.keys()])} ORDER BY id`);
    const kept = new Map(known.map(({ id_articolo, ...own }) => [id_articolo!, own]));
    await db.run(sql`DELETE FROM articoli WHERE id IN ${oneOf(known.map(({ id }) => id))}`);
    await insert(db, 'articoli', [...articles].map(([id, article]) => ({ ...kept.get(id), ...articleRow(company, article) })));

    const replaced = [...colours.keys()].filter((id) => colours.get(id));
    await db.run(sql`DELETE FROM art_colori WHERE id_az_mrv = ${company} AND id_articolo IN ${oneOf(replaced)}`);
    await insert(db, 'art_colori', replaced.flatMap((id) => colours.get(id)!));
    await db.run(sql`DELETE FROM colori WHERE id_az_mrv = ${company} AND id_colore IN ${oneOf(named.map(({ idc }) => idc))}`);
    await insert(db, 'colori', named.map(({ idc, icc, des }) => ({ id_colore: idc, id_az_mrv: company, cod_colore: icc, des_colore: des ?? '' })));
  });
}

/** Deletes all but the last of several rows for one article. Earlier versions of the app could store an article twice. */
export const removeDuplicates = (db: Sql, company: number): Promise<number> => db.run(sql`
  DELETE FROM articoli WHERE id_az_mrv = ${company} AND id NOT IN (SELECT max(id) FROM articoli WHERE id_az_mrv = ${company} GROUP BY id_articolo)`);

/** Deletes articles with everything that belongs to them. */
export const removeArticles = (db: Sql, company: number, articles: readonly string[]): Promise<void> => db.transaction(async (db) => {
  const ids = oneOf(articles);
  const remove = (table: Query, condition: Query): Promise<number> => db.run(sql`DELETE FROM ${table} WHERE id_articolo IN ${ids} AND ${condition}`);
  for (const table of [sql`articoli`, sql`art_colori`, sql`listini_art`, sql`magazzino`]) await remove(table, sql`id_az_mrv = ${company}`);
  await db.run(sql` -- also codes of articles that never came because their download was interrupted: another article may have the code now
    DELETE FROM art_alt WHERE id_az_mrv = ${company} AND id_articolo NOT IN (SELECT id_articolo FROM articoli WHERE id_az_mrv = ${company})`);
  for (const table of [sql`art_conv_um`, sql`confezioni`]) await remove(table, sql`cod_ditta = (SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${company})`);
  await remove(sql`catalogo_art`, sql`id_padre IN (SELECT id_padre FROM catalogo WHERE id_az_mrv = ${company}) AND NOT EXISTS (
    SELECT 1 FROM catalogo c JOIN articoli a USING (id_az_mrv) WHERE c.id_padre = catalogo_art.id_padre AND a.id_articolo = catalogo_art.id_articolo)`);
  const isNowhere = sql`id_articolo NOT IN (SELECT id_articolo FROM articoli WHERE id_articolo IN ${ids})`; // all companies share these tables
  for (const table of [sql`art_tp_dec`, sql`art_tp_dec_col`]) await remove(table, isNowhere);
  await removeClassesOf(db, { area: 'art', company }, articles);
});
