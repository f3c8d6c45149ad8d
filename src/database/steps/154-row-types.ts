import { sql } from '../sql.ts';
import { article, row, source } from './123-article-codes.ts';

export default [
  sql`ALTER TABLE documenti_r ADD COLUMN tipo_r VARCHAR(1)`,
  sql`DROP VIEW IF EXISTS vsg_doc_r`,
  sql`CREATE VIEW vsg_doc_r AS
    SELECT ${row}, dr.tipo_r, ${article}, ac.var_col
    FROM ${source}
    LEFT JOIN art_colori ac ON ac.id_az_mrv = art.id_az_mrv AND ac.id_colore = dr.id_colore AND ac.id_articolo = dr.id_articolo`,
  sql`DROP VIEW IF EXISTS vsg_doc_r_tg`,
  sql`CREATE VIEW vsg_doc_r_tg AS
    SELECT ${row}, dr.tipo_r, ${article}, dtg.id_r_tg_app, dtg.id_taglia, dtg.qta AS qta_taglia
    FROM ${source} LEFT JOIN documenti_r_tg dtg ON dtg.id_rigo_app = dr.id_rigo_app`,
  sql`UPDATE documenti_r SET tipo_r = 'A'`,
  sql`CREATE TABLE codici (
    chiave VARCHAR(5),
    codice VARCHAR(10)
  )`,
];
