import { sql } from '../sql.ts';
import { article, source } from './123-article-codes.ts';

export const row = sql`
  dr.id_rigo_app, dr.id_testa_app, dr.id_rigo_mrv, dr.id_testa_mrv, dr.id_colore, dr.cod_um, dr.qta, dr.cod_um2, dr.qt2, dr.unitario, dr.p1, dr.p2,
  dr.p3, dr.p4, dr.p5, dr.p6, CAST(ifnull(dr.note, '') AS TEXT) AS note, dr.id_iva, dr.dt_consegna, CAST(ifnull(dr.des_artsos, '') AS TEXT) AS des_artsos,
  dr.cod_dep, dr.id_dep, dr.cod_dep_coll, dr.id_dep_coll, dr.cod_conf, dr.qta_base, dr.tp_movimento, dr.tp_prezzo, dr.tipo_r`;
export const vsgDocR = sql`CREATE VIEW vsg_doc_r AS
  SELECT ${row}, ${article}, ac.var_col
  FROM ${source}
  LEFT JOIN art_colori ac ON ac.id_az_mrv = art.id_az_mrv AND ac.id_colore = dr.id_colore AND ac.id_articolo = dr.id_articolo`;

/** A document row has six discounts. */
export default [
  sql`ALTER TABLE documenti_r ADD COLUMN p4 DECIMAL`,
  sql`ALTER TABLE documenti_r ADD COLUMN p5 DECIMAL`,
  sql`ALTER TABLE documenti_r ADD COLUMN p6 DECIMAL`,
  sql`DROP VIEW IF EXISTS vsg_doc_r`,
  vsgDocR,
  sql`DROP VIEW IF EXISTS vsg_doc_r_tg`,
  sql`CREATE VIEW vsg_doc_r_tg AS
    SELECT ${row}, ${article}, dtg.id_r_tg_app, dtg.id_taglia, dtg.qta AS qta_taglia
    FROM ${source} LEFT JOIN documenti_r_tg dtg ON dtg.id_rigo_app = dr.id_rigo_app`,
];
