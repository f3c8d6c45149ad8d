import { sql } from '../sql.ts';
import { downloadAgain } from './last-syncs.ts';

export default [
  sql`ALTER TABLE documenti_all ADD COLUMN id_allegato INTEGER`,
  sql`ALTER TABLE articoli ADD COLUMN sn_lotti VARCHAR(1)`,
  downloadAgain('_ARTI'),
  sql`DROP VIEW IF EXISTS vsg_articoli`,
  sql`CREATE VIEW vsg_articoli AS
    SELECT id_articolo, id_az_mrv, descr_art, um_v, um2_v, um_a, um2_a, um_i, um2_i, tp_qta, cod_art, cod_tp_taglia, sn_colore, visibile_sn,
      sn_matricole, sn_lotti, cod_iva, CAST(cod_art || ' ' || descr_art AS TEXT) AS cod_e_desc, ctsc
    FROM articoli WHERE visibile_sn = 'S'`,
];
