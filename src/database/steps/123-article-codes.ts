import { sql } from '../sql.ts';
import * as earlier from './113-stock.ts';

export const row = sql`${earlier.row}, dr.tp_movimento, dr.tp_prezzo`;
export const article = sql`
  art.id_articolo, art.id_az_mrv, art.descr_art, dr.cod_art, art.cod_tp_taglia, art.sn_colore, art.visibile_sn, art.cod_iva, art.tp_qta,
  col.des_colore, col.cod_colore, dr.st_eva`;
export const source = sql`documenti_r dr
  LEFT JOIN articoli art ON art.id_articolo = dr.id_articolo
  LEFT JOIN colori col ON col.id_az_mrv = art.id_az_mrv AND col.id_colore = dr.id_colore`;

/** Document rows keep the code of their article, so that they stay when the article is deleted. */
export default [
  sql`ALTER TABLE documenti_r ADD COLUMN tp_prezzo VARCHAR(1)`,
  sql`DROP VIEW IF EXISTS vsg_doc_r`,
  sql`ALTER TABLE documenti_r ADD COLUMN cod_art VARCHAR(25)`,
  sql`ALTER TABLE documenti_r ADD COLUMN descr_art VARCHAR(25)`,
  sql`UPDATE documenti_r SET cod_art = found.cod_art
    FROM (SELECT id_articolo, cod_art, min(id) FROM articoli GROUP BY id_articolo) found WHERE found.id_articolo = documenti_r.id_articolo`,
  sql`CREATE VIEW vsg_doc_r AS SELECT ${row}, ${article} FROM ${source}`,
  sql`DELETE FROM anasog WHERE tipo = 'S' AND trim(tp_sog) = 'D'`,
];
