import { sql } from '../sql.ts';
import { article, row, source } from './123-article-codes.ts';

export default [
  sql`DROP VIEW IF EXISTS vsg_doc_r`,
  sql`CREATE VIEW vsg_doc_r AS
    SELECT ${row}, dr.tipo_r, ${article}, ac.var_col
    FROM ${source}
    LEFT JOIN art_colori ac ON ac.id_az_mrv = art.id_az_mrv AND ac.id_colore = dr.id_colore AND ac.id_articolo = dr.id_articolo`,
];
