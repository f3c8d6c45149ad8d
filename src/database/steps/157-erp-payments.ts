import { sql } from '../sql.ts';

export default [
  sql`DROP VIEW vsg_documenti_erp`,
  sql`CREATE VIEW vsg_documenti_erp AS
    SELECT id_ditta AS id_az_mrv, id_doc_erp AS iddoc, id_app, CAST('e' AS TEXT) AS ori, nr_doc_erp AS ndoc, cod_doc AS cod,
      CAST('' AS TEXT) AS des, dt_ord AS dtd, dt_cons AS dtc, ese_doc_erp AS ese,
      (SELECT rag_soc_1 FROM anasog s WHERE s.id_sogg = doc.id_sogg AND s.id_az_mrv = doc.id_ditta) AS sog,
      (SELECT rag_soc_1 FROM anasog p WHERE p.id_qel = doc.id_prosp AND p.tipo = 'P') AS prp,
      (SELECT cod_sog FROM anasog s WHERE s.id_sogg = doc.id_sogg AND s.tipo = 'S') AS cds,
      cod_pag AS pag, CAST('' AS TEXT) AS ed, id_sogg AS ids, id_prosp AS idp, tot_imp AS imp, st_eva AS se, cod_div AS div, whenlog AS dt_sync,
      des_pag, CAST('S' AS TEXT) AS elaborato
    FROM documenti doc WHERE id_doc_erp <> ''`,
];
