import { sql } from '../sql.ts';
import { contacts, details } from './134-address-book.ts';

export default [
  sql`CREATE TABLE IF NOT EXISTS tab_scm (
    id_tab_scm INTEGER PRIMARY KEY AUTOINCREMENT,
    cod_ditta VARCHAR(10),
    cat_art VARCHAR(10),
    cat_cli VARCHAR(10),
    data_ini INTEGER,
    data_fin INTEGER,
    scm_1 NUMERIC,
    scm_2 NUMERIC,
    scm_3 NUMERIC,
    scm_4 NUMERIC
  )`,
  sql`ALTER TABLE anasog ADD COLUMN ctsc VARCHAR(10)`,
  sql`ALTER TABLE articoli ADD COLUMN ctsc VARCHAR(10)`,
  sql`DROP VIEW IF EXISTS vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT ${contacts}, ${details}, a1.ctsc FROM anasog a1`,
  sql`DROP VIEW IF EXISTS vsg_articoli`,
  sql`CREATE VIEW vsg_articoli AS
    SELECT id_articolo, id_az_mrv, descr_art, um_v, um2_v, um_a, um2_a, um_i, um2_i, tp_qta, cod_art, cod_tp_taglia, sn_colore, visibile_sn,
      cod_iva, CAST(cod_art || ' ' || descr_art AS TEXT) AS cod_e_desc, ctsc
    FROM articoli WHERE visibile_sn = 'S'`,
  sql`DROP VIEW IF EXISTS vsg_cataloghi_art`,
  sql`CREATE VIEW vsg_cataloghi_art AS
    SELECT cat.id_catalogo, cat.id_articolo, art.descr_art, art.id_az_mrv, art.um_v, art.um2_v, art.um_a, art.um2_a, art.um_i, art.um2_i,
      art.tp_qta, cat.id_padre, art.cod_tp_taglia, art.cod_art, CAST(art.cod_art || ' ' || art.descr_art AS TEXT) AS cod_art_descr,
      art.sn_colore, art.ctsc, art.cod_iva
    FROM catalogo_art cat JOIN articoli art ON art.id_articolo = cat.id_articolo WHERE art.visibile_sn = 'S'`,
];
