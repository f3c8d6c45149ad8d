import type { Sql } from '../database.ts';
import { forzaSyncCodAlt } from '../flags.ts';
import { sql, type Query } from '../sql.ts';
import { article, row, source } from './123-article-codes.ts';
import { lastSyncs } from './last-syncs.ts';

/** Alternative codes of articles; the companies that have articles download theirs in full. */
export default async function (db: Sql): Promise<Query[]> {
  forzaSyncCodAlt.value = (await lastSyncs(db, '_ARTI')).map(({ company }) => String(company));
  return [
    sql`CREATE TABLE IF NOT EXISTS art_alt (
      id_articolo VARCHAR(10),
      id_az_mrv INTEGER,
      tipo VARCHAR(1),
      cod_alternativo VARCHAR(25),
      id_soggetto VARCHAR(10),
      id_colore VARCHAR(10),
      id_taglia VARCHAR(10),
      cod_taglia VARCHAR(25)
    )`,
    sql`CREATE TABLE IF NOT EXISTS cfg_bcode (
      s_cfg_bcode INTEGER,
      s_cfg_gen INTEGER,
      id_az_mrv INTEGER,
      n_priorita INTEGER,
      lungh INTEGER,
      alter_in INTEGER,
      alter_fi INTEGER,
      colore_in INTEGER,
      colore_fi INTEGER,
      n_tag_in INTEGER,
      n_tag_fi INTEGER,
      d_tag_in INTEGER,
      d_tag_fi INTEGER,
      cod_lotto_in INTEGER,
      cod_lotto_fi INTEGER,
      qta_in INTEGER,
      qta_fi INTEGER,
      n_matricola_in INTEGER,
      n_matricola_fi INTEGER,
      variante_in INTEGER,
      variante_fi INTEGER,
      cod_lotto2_in INTEGER,
      cod_lotto2_fi INTEGER,
      txt_parametri VARCHAR(255),
      commessa_in INTEGER,
      commessa_fi INTEGER,
      n_rigo_prod_in INTEGER,
      n_rigo_prod_fi INTEGER,
      cod_fase_in INTEGER,
      cod_fase_fi INTEGER,
      operazione_in INTEGER,
      operazione_fi INTEGER,
      cod_pack_in INTEGER,
      cod_pack_fi INTEGER,
      t_tag_in INTEGER,
      t_tag_fi INTEGER
    )`,
    sql`CREATE VIEW IF NOT EXISTS vsg_art_alt AS
      SELECT aa.id_articolo, art.cod_art, art.descr_art, aa.id_az_mrv, aa.tipo, aa.cod_alternativo, aa.id_soggetto, aa.id_colore,
        cl.cod_colore, cl.des_colore, aa.id_taglia, aa.cod_taglia
      FROM art_alt aa
      LEFT JOIN articoli art ON art.id_articolo = aa.id_articolo AND art.id_az_mrv = aa.id_az_mrv
      LEFT JOIN colori cl ON cl.id_colore = aa.id_colore AND cl.id_az_mrv = aa.id_az_mrv`,
    sql`CREATE VIEW IF NOT EXISTS vsg_doc_r_tg AS
      SELECT ${row}, ${article}, dtg.id_r_tg_app, dtg.id_taglia, dtg.qta AS qta_taglia
      FROM ${source} LEFT JOIN documenti_r_tg dtg ON dtg.id_rigo_app = dr.id_rigo_app`,
    sql`DROP VIEW vsg_doc_r`,
    sql`CREATE VIEW vsg_doc_r AS
      SELECT ${row}, ${article}, ac.var_col
      FROM ${source}
      LEFT JOIN art_colori ac ON ac.id_az_mrv = art.id_az_mrv AND ac.id_colore = dr.id_colore AND ac.id_articolo = dr.id_articolo`,
  ];
}
