import { sql } from '../sql.ts';

export default [
  sql`DROP VIEW IF EXISTS vsg_articoli`,
  sql`CREATE VIEW vsg_articoli AS
    SELECT id_articolo, id_az_mrv, descr_art, um_v, um2_v, um_a, um2_a, um_i, um2_i, tp_qta, cod_art, cod_tp_taglia, sn_colore, visibile_sn,
      cod_iva, CAST(cod_art || ' ' || descr_art AS TEXT) AS cod_e_desc
    FROM articoli WHERE visibile_sn = 'S'`,
];
