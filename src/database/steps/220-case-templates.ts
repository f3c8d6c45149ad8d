import { sql } from '../sql.ts';

/** Documents with their customer or prospect, whether they must be sent, and the number of mails that are waiting or have failed. */
export const vsgDocumenti = (more = sql``) => sql`CREATE VIEW vsg_documenti AS
  SELECT d.id_app, d.id_mrv, d.id_doc_erp, d.id_ute, d.id_ditta, d.id_sogg, d.id_prosp, d.cod_doc, d.nr_doc_web, d.nr_doc_erp, d.suff, d.dt_ord,
    d.id_ese_stag, d.ese_doc_erp, d.id_age, d.cod_div, d.cod_pag, d.dt_cons, d.note, d.stato, d.dt_conf, d.err_trasf_mrv, d.err_trasf_erp,
    d.id_dest, d.id_rif_sogg, d.rif_sogg, d.dest_rs1, d.dest_rs2, d.dest_ind, d.dest_loc, d.dt_cons_2, d.id_iva, d.p_sco1, d.p_sco2, d.p_sco3,
    d.email_sogg, d.st_eva, d.des_pag, d.dt_inizio_pag, d.spe_tra, d.spe_inc, d.tot_imp, d.tot_iva, d.id_mob_crea, d.id_mob_mod, d.whenlog,
    d.tot_spe, d.cod_dep, d.modificato_sn, d.id_tipo_all, d.stato_all, d.tentato_invio,
    CAST(iif(d.id_mrv IS NULL OR d.modificato_sn = 'S', 'N', 'S') AS TEXT) AS inviato_sn,
    CAST(coalesce(s.rag_soc_1 || ' ' || ifnull(s.rag_soc_2, ''), p.rag_soc_1 || ' ' || ifnull(p.rag_soc_2, '')) AS TEXT) AS rag_soc,
    CAST(coalesce(s.cod_sog, p.cod_sog) AS TEXT) AS cod_sog, CAST(coalesce(s.tipo, p.tipo) AS TEXT) AS tipo,
    CAST(nullif((SELECT count(*) FROM mail_doc m WHERE m.id_doc_app = d.id_app AND m.esito_invio IS NULL), 0) AS INTEGER) AS nr_mail_non_inv,
    CAST(nullif((SELECT count(*) FROM mail_doc m WHERE m.id_doc_app = d.id_app AND m.esito_invio = 'ERR'), 0) AS INTEGER) AS nr_mail_err,
    d.tp_firma${more}
  FROM documenti d
  LEFT JOIN anasog s ON ifnull(d.id_prosp, 0) = 0
    AND s.tipo IN ('P', 'S') AND s.id_az_mrv = d.id_ditta AND s.id_sogg = nullif(d.id_sogg, '')
  LEFT JOIN anasog p ON ifnull(d.id_sogg, '') IN ('', '0')
    AND p.tipo IN ('P', 'S') AND p.id_az_mrv = d.id_ditta AND p.id_qel = nullif(d.id_prosp, 0)`;

/** The documents of the company's ERP, with short column names. */
export const vsgDocumentiErp = (more = sql``) => sql`CREATE VIEW vsg_documenti_erp AS
  SELECT d.id_ditta AS id_az_mrv, d.id_doc_erp AS iddoc, d.id_app, CAST('e' AS TEXT) AS ori, d.nr_doc_erp AS ndoc, d.suff, d.cod_doc AS cod,
    CAST('' AS TEXT) AS des, d.dt_ord AS dtd, d.dt_cons AS dtc, d.ese_doc_erp AS ese,
    (SELECT s.rag_soc_1 FROM anasog s WHERE s.tipo = 'S' AND s.id_az_mrv = d.id_ditta AND s.id_sogg = d.id_sogg) AS sog,
    (SELECT p.rag_soc_1 FROM anasog p WHERE p.tipo = 'P' AND p.id_az_mrv = d.id_ditta AND p.id_qel = d.id_prosp) AS prp,
    (SELECT s.cod_sog FROM anasog s WHERE s.tipo = 'S' AND s.id_az_mrv = d.id_ditta AND s.id_sogg = d.id_sogg) AS cds,
    d.cod_pag AS pag, CAST('' AS TEXT) AS ed, d.id_sogg AS ids, d.id_prosp AS idp, d.tot_imp AS imp, d.tot_iva, d.st_eva AS se, d.cod_div AS div,
    d.whenlog AS dt_sync, d.des_pag, CAST('S' AS TEXT) AS elaborato, d.tp_firma${more}
  FROM documenti d WHERE d.id_doc_erp <> ''`;

/** Templates and types of cases. A case keeps the choices that were made on the device. */
export default [
  sql`CREATE TABLE pratiche_precompilate (
    id_precompilata INTEGER,
    nome_precompilata VARCHAR(100),
    id_ditta INTEGER,
    tipo VARCHAR(5),
    titolo VARCHAR(255),
    descrizione VARCHAR(1000),
    id_soggetto VARCHAR(255),
    id_prospect INTEGER,
    rag_soc_sog_prosp VARCHAR(1000),
    id_risorsa INTEGER,
    id_impianto_t INTEGER,
    des_impianto_t VARCHAR(1000),
    priorita INTEGER,
    id_cls1 INTEGER,
    id_cls2 INTEGER,
    is_wf VARCHAR(1),
    id_workflow_t INTEGER,
    id_workflow_r_ini INTEGER,
    id_workflow_ute INTEGER,
    rag_soc_ute_wf VARCHAR(1000),
    in_carico INTEGER,
    id_utente_inc INTEGER,
    rag_soc_ute_grp_inc VARCHAR(1000),
    id_gruppo_inc INTEGER,
    gruppi VARCHAR(1000),
    utenti VARCHAR(1000),
    note_incaricato VARCHAR(1000),
    pubblica_nota VARCHAR(1),
    contatti VARCHAR(1000),
    id_mail_predef INTEGER,
    id_mail_tipo VARCHAR(1000),
    cls1 VARCHAR(1000),
    cls2 VARCHAR(1000),
    des_risorsa VARCHAR(80),
    desc_workflow_t VARCHAR(255),
    desc_workflow_r_ini VARCHAR(100),
    tipo_anag VARCHAR(1),
    id_destinatario VARCHAR(255),
    des_destinatario VARCHAR(1000),
    des_contatti VARCHAR(1000),
    des_utenti VARCHAR(1000),
    des_gruppi VARCHAR(1000)
  )`,
  sql`CREATE TABLE pratiche_tipo (
    id_ditta INTEGER,
    codice VARCHAR(1)
  )`,
  sql`ALTER TABLE pratiche_t ADD COLUMN des_impianto_t VARCHAR(1000)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN is_wf VARCHAR(1)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN in_carico INTEGER`,
  sql`ALTER TABLE pratiche_t ADD COLUMN gruppi VARCHAR(1000)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN utenti VARCHAR(1000)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN contatti VARCHAR(1000)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN id_mail_predef INTEGER`,
  sql`ALTER TABLE pratiche_t ADD COLUMN id_mail_tipo INTEGER`,
  sql`ALTER TABLE pratiche_t ADD COLUMN des_risorsa VARCHAR(1000)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN desc_workflow_t VARCHAR(1000)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN tipo_anag VARCHAR(1)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN des_destinatario VARCHAR(1000)`,
  sql`ALTER TABLE pratiche_r ADD COLUMN id_pra_t_app INTEGER`,
  sql`CREATE TABLE pratiche_t_log (
    id_pra_t_app INTEGER NOT NULL,
    tipo_dato VARCHAR(100) NOT NULL,
    whenlog INTEGER NOT NULL
  )`,
  sql`ALTER TABLE pratiche_t ADD COLUMN des_contatti VARCHAR(1000)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN des_utenti VARCHAR(1000)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN des_gruppi VARCHAR(1000)`,
  sql`ALTER TABLE documenti ADD COLUMN tp_firma VARCHAR(1) DEFAULT 'L'`,
  sql`DROP VIEW vsg_documenti`,
  sql`DROP VIEW vsg_documenti_erp`,
  vsgDocumenti(),
  vsgDocumentiErp(),
  sql`ALTER TABLE questionari DROP COLUMN sn_firma_obbl`,
  sql`ALTER TABLE questionari RENAME COLUMN tipo_firma TO firma`,
  sql`ALTER TABLE quest_compila RENAME COLUMN tipo_firma TO firma`,
];
