import type { Sql } from '../database.ts';
import { blockPerTabScm } from '../flags.ts';
import { sql, type Query } from '../sql.ts';

/** The discount matrix is based on categories of articles and subjects. Companies that use it must download it again. */
export default async function (db: Sql): Promise<Query[]> {
  const companies = await db.select<{ id_az_mrv: number }>(sql`SELECT id_az_mrv FROM cfg_prop WHERE codice = 'CASCM' AND valore = 'S' ORDER BY id`)
    .catch(() => []);
  blockPerTabScm.value = companies.map(({ id_az_mrv }) => String(id_az_mrv));
  return [
    sql`DROP TABLE tab_scm`,
    sql`CREATE TABLE tab_scm (
      id_tab_scm VARCHAR(255),
      ditta INTEGER,
      id_cat_sog_t VARCHAR(255),
      id_cat_art_t VARCHAR(255),
      ordinamento INTEGER,
      id_sconto VARCHAR(255),
      sco1 NUMERIC,
      sco2 NUMERIC,
      sco3 NUMERIC,
      data_ini INTEGER,
      data_fin INTEGER
    )`,
    sql`CREATE TABLE cat_art_t (
      id_cat_art_t VARCHAR(255),
      ditta INTEGER,
      ordinamento INTEGER
    )`,
    sql`CREATE TABLE cat_art_r (
      id_cat_art_t VARCHAR(255),
      ditta INTEGER,
      cod_tpcls VARCHAR(255),
      id_classif VARCHAR(255)
    )`,
    sql`CREATE TABLE cat_sog_t (
      id_cat_sog_t VARCHAR(255),
      ditta INTEGER,
      ordinamento INTEGER
    )`,
    sql`CREATE TABLE cat_sog_r (
      id_cat_sog_t VARCHAR(255),
      ditta INTEGER,
      cod_tpcls VARCHAR(255),
      id_classif VARCHAR(255)
    )`,
  ];
}
