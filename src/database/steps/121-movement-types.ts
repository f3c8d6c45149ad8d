import { sql } from '../sql.ts';
import { article, row, source } from './113-stock.ts';

export default [
  sql`ALTER TABLE documenti_r ADD COLUMN tp_movimento VARCHAR(1)`,
  sql`DROP VIEW IF EXISTS vsg_doc_r`,
  sql`CREATE VIEW IF NOT EXISTS vsg_doc_r AS SELECT ${row}, dr.tp_movimento, ${article}, dr.st_eva FROM ${source}`,
  sql`CREATE INDEX list_art_index ON listini_art (id_listino, id_soggetto, dt_inizio, dt_fine, id_articolo, id_colore)`,
  sql`CREATE INDEX ragsoc ON anasog (rag_soc_1, rag_soc_2)`,
  sql`DROP TABLE IF EXISTS seg_voce_menu`,
  sql`DROP INDEX IF EXISTS json`,
];
