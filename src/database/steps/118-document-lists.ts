import { sql } from '../sql.ts';

const isPerson = sql`upper(tipo) = 'C'`;
const isSubject = sql`upper(tipo) IN ('S', 'P', 'U')`;
const person = sql`SELECT id AS id_dato, 0 AS tipo, manager_id_json, manager_id_json_sog, upper(trim(rag_soc_2 || ' ' || rag_soc_1)) AS nome`;
const subject = sql`SELECT id, 1, id_qel, id_sogg, upper(trim(rag_soc_2 || ' ' || rag_soc_1))`;
const manager = sql`CASE WHEN manager_id_json = 0 AND manager_id_json_sog <> '0' THEN 'S' ELSE 'P' END`;

export const vsgContatti = sql`CREATE VIEW vsg_contatti AS
  ${person}, rag_soc_2 || ' ' || rag_soc_1 AS dato, '0nome' AS tipo_dato, ${manager} AS tipo_s FROM anasog WHERE ${isPerson}
  UNION ${person}, tel, '1tel', ${manager} FROM anasog WHERE ${isPerson} AND tel <> ''
  UNION ${person}, cell, '2cell', ${manager} FROM anasog WHERE ${isPerson} AND cell <> ''
  UNION ${person}, email, '3email', ${manager} FROM anasog WHERE ${isPerson} AND email <> ''
  UNION ${subject}, rag_soc_1 || ' ' || rag_soc_2, '0nome', tipo FROM anasog WHERE ${isSubject}
  UNION ${subject}, tel, '1tel', tipo FROM anasog WHERE ${isSubject} AND tel <> ''
  UNION ${subject}, cell, '2cell', tipo FROM anasog WHERE ${isSubject} AND cell <> ''
  UNION ${subject}, email, '3email', tipo FROM anasog WHERE ${isSubject} AND email <> ''`;

export const header = sql`
  d.id_app, d.id_mrv, d.id_doc_erp, d.id_ute, d.id_ditta, d.id_sogg, d.id_prosp, d.cod_doc, d.nr_doc_web, d.nr_doc_erp, d.suff, d.dt_ord,
  d.id_ese_stag, d.ese_doc_erp, d.id_age, d.cod_div, d.cod_pag, d.dt_cons, d.note, d.stato, d.dt_conf, d.err_trasf_mrv, d.err_trasf_erp, d.id_dest,
  d.id_rif_sogg, d.rif_sogg, d.dest_rs1, d.dest_rs2, d.dest_ind, d.dest_loc, d.dt_cons_2, d.id_iva, d.p_sco1, d.p_sco2, d.p_sco3, d.email_sogg,
  d.st_eva, d.des_pag, d.dt_inizio_pag, d.spe_tra, d.spe_inc, d.tot_imp, d.tot_iva, d.id_mob_crea, d.id_mob_mod, d.whenlog, d.tot_spe, d.cod_dep,
  CAST(CASE WHEN d.id_mrv IS NULL THEN 'N' ELSE 'S' END AS TEXT) AS inviato_sn,
  CAST(s.rag_soc_1 || ' ' || s.rag_soc_2 AS TEXT) AS rag_soc, s.cod_sog, s.tipo`;

export default [
  sql`CREATE VIEW IF NOT EXISTS vsg_documenti AS
    SELECT ${header}
    FROM documenti d
    LEFT JOIN anasog s ON s.id_az_mrv = d.id_ditta
      AND (ifnull(d.id_prosp, 0) = 0 AND s.id_sogg = d.id_sogg OR ifnull(d.id_sogg, '') = '' AND s.id_qel = d.id_prosp)`,
  sql`DROP VIEW IF EXISTS vsg_documenti_erp`,
  sql`CREATE VIEW IF NOT EXISTS vsg_documenti_erp AS
    SELECT id_ditta AS id_az_mrv, id_doc_erp AS iddoc, 'e' AS ori, nr_doc_erp AS ndoc, cod_doc AS cod, '' AS des, dt_ord AS dtd, dt_cons AS dtc,
      ese_doc_erp AS ese,
      (SELECT rag_soc_1 FROM anasog s WHERE s.id_sogg = doc.id_sogg AND s.id_az_mrv = doc.id_ditta) AS sog,
      (SELECT rag_soc_1 FROM anasog p WHERE p.id_qel = doc.id_prosp AND p.tipo = 'P') AS prp,
      (SELECT cod_sog FROM anasog s WHERE s.id_sogg = doc.id_sogg AND s.tipo = 'S') AS cds,
      cod_pag AS pag, '' AS ed, id_sogg AS ids, id_prosp AS idp, tot_imp AS imp, st_eva AS se, cod_div AS div, whenlog AS dt_sync, 'S' AS elaborato
    FROM documenti doc WHERE id_doc_erp <> ''`,
  sql`DROP VIEW IF EXISTS vsg_contatti`,
  vsgContatti,
];
