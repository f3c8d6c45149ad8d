import { sql } from '../sql.ts';

export const columns = sql`
  d.*, iif(d.id_mrv IS NULL OR d.modificato_sn = 'S', 'N', 'S') AS inviato_sn,
  s.rag_soc_1 || ' ' || s.rag_soc_2 AS rag_soc, s.cod_sog, s.tipo,
  (SELECT nullif(count(*), 0) FROM mail_doc m WHERE m.id_doc_app = d.id_app AND m.esito_invio IS NULL) AS nr_mail_non_inv,
  (SELECT nullif(count(*), 0) FROM mail_doc m WHERE m.id_doc_app = d.id_app AND m.esito_invio = 'ERR') AS nr_mail_err`;

/** Documents show how many of their mails are waiting or have failed. */
export const vsgDocumenti = sql`CREATE VIEW vsg_documenti AS
  SELECT ${columns}
  FROM documenti d
  LEFT JOIN anasog s ON s.tipo IN ('P', 'S') AND (ifnull(d.id_prosp, 0) = 0 AND s.id_sogg = d.id_sogg
    OR ifnull(d.id_sogg, '') IN ('', '0') AND s.id_qel = d.id_prosp AND s.id_az_mrv = d.id_ditta)`;

export default [
  sql`DROP VIEW IF EXISTS vsg_documenti`,
  vsgDocumenti,
];
