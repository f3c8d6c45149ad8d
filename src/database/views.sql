-- The address book, with the customer or prospect that a contact person belongs to.
CREATE VIEW vsg_anasog AS
  SELECT a.*, CAST(ifnull(CASE
    WHEN a.tipo = 'C' AND a.manager_id_json = 0 THEN
      (SELECT s.rag_soc_1 FROM anasog s WHERE s.tipo = 'S' AND s.id_az_mrv = a.id_az_mrv AND s.id_sogg = a.manager_id_json_sog)
    WHEN a.tipo = 'C' AND a.manager_id_json_sog = '0' THEN
      (SELECT p.rag_soc_1 FROM anasog p WHERE p.tipo = 'P' AND p.id_az_mrv = a.id_az_mrv AND p.id_qel = a.manager_id_json)
  END, '') AS TEXT) AS manager_name
  FROM anasog a;

-- Alternative article codes with the article and the colour they stand for.
CREATE VIEW vsg_art_alt AS
  SELECT alt.id_articolo, art.cod_art, art.descr_art, alt.id_az_mrv, alt.tipo, alt.cod_alternativo, alt.id_soggetto, alt.id_colore,
    col.cod_colore, col.des_colore, alt.id_taglia, alt.cod_taglia
  FROM art_alt alt
  LEFT JOIN articoli art ON art.id_articolo = alt.id_articolo AND art.id_az_mrv = alt.id_az_mrv
  LEFT JOIN colori col ON col.id_colore = alt.id_colore AND col.id_az_mrv = alt.id_az_mrv;

-- The colours of the articles by season, with code and description.
CREATE VIEW vsg_art_colori AS
  SELECT ac.id_articolo, ac.id_colore, ac.cod_esercizio, ac.id_az_mrv, ac.var_col, ac.sn_sempre_ord, col.des_colore, col.cod_colore
  FROM art_colori ac JOIN colori col ON col.id_colore = ac.id_colore AND col.id_az_mrv = ac.id_az_mrv;

-- The articles that users see.
CREATE VIEW vsg_articoli AS
  SELECT id_articolo, id_az_mrv, descr_art, um_v, um2_v, um_a, um2_a, um_i, um2_i, tp_qta, cod_art, cod_tp_taglia, sn_colore, visibile_sn,
    sn_matricole, sn_lotti, cod_iva, CAST(cod_art || ' ' || descr_art AS TEXT) AS cod_e_desc, ctsc
  FROM articoli WHERE visibile_sn = 'S';

-- The visible articles in the nodes of the catalogues.
CREATE VIEW vsg_cataloghi_art AS
  SELECT cat.id_catalogo, cat.id_articolo, art.descr_art, art.id_az_mrv, art.um_v, art.um2_v, art.um_a, art.um2_a, art.um_i, art.um2_i,
    art.tp_qta, cat.id_padre, art.cod_tp_taglia, art.cod_art, CAST(art.cod_art || ' ' || art.descr_art AS TEXT) AS cod_art_descr,
    art.sn_colore, art.ctsc, art.cod_iva, art.whenlog_img
  FROM catalogo_art cat JOIN articoli art ON art.id_articolo = cat.id_articolo AND art.visibile_sn = 'S';

-- A row for the name and for each telephone, mobile and mail address of a person; contact persons stand under their customer or prospect.
CREATE VIEW vsg_contatti AS
  -- With UNION, or in another order of the joins, SQLite 3.39 of older iPhones would read everybody for the rows of a single person.
  WITH kind (tipo_dato) AS (VALUES ('0nome'), ('1tel'), ('2cell'), ('3email'))
  SELECT c.id AS id_dato, CAST(0 AS INTEGER) AS tipo, c.manager_id_json, c.manager_id_json_sog,
    CAST(upper(trim(ifnull(c.rag_soc_2, '') || ' ' || c.rag_soc_1)) AS TEXT) AS nome,
    CAST(CASE tipo_dato
      WHEN '0nome' THEN ifnull(nullif(c.titolo, '') || ' ', '') || ifnull(c.rag_soc_2, '') || ' ' || c.rag_soc_1
      WHEN '1tel' THEN c.tel WHEN '2cell' THEN c.cell ELSE c.email
    END AS TEXT) AS dato,
    CAST(tipo_dato AS TEXT) AS tipo_dato,
    CAST(coalesce(
      (SELECT s.rag_soc_1 FROM anasog s WHERE s.tipo = 'S' AND s.id_az_mrv = c.id_az_mrv AND s.id_sogg = c.manager_id_json_sog),
      (SELECT p.rag_soc_1 FROM anasog p WHERE p.tipo = 'P' AND p.id_az_mrv = c.id_az_mrv AND p.id_qel = c.manager_id_json)
    ) AS TEXT) AS manager_name,
    CAST(iif(ifnull(c.manager_id_json, '') IN (0, '') AND ifnull(c.manager_id_json_sog, '') NOT IN ('0', ''), 'S', 'P') AS TEXT) AS tipo_s,
    CAST(iif(tipo_dato = '0nome', c.carica, NULL) AS TEXT) AS carica, CAST(NULL AS TEXT) AS des_tipo_indirizzo, CAST(NULL AS TEXT) AS nota,
    CAST(c.id_qel AS TEXT) AS id_anag
  FROM anasog c CROSS JOIN kind
  WHERE c.tipo = 'C' AND (tipo_dato = '0nome' OR dato <> '')
  UNION ALL
  SELECT DISTINCT a.id, CAST(1 AS INTEGER), a.id_qel, a.id_sogg,
    CAST(upper(trim(ifnull(a.rag_soc_2, '') || ' ' || a.rag_soc_1)) AS TEXT),
    CAST(CASE tipo_dato
      WHEN '0nome' THEN ifnull(nullif(a.titolo, '') || ' ', '') || ifnull(a.rag_soc_2, '') || ' ' || a.rag_soc_1
      WHEN '1tel' THEN a.tel WHEN '2cell' THEN a.cell ELSE iif(a.tipo = 'S', mail.email, a.email)
    END AS TEXT) AS dato,
    CAST(tipo_dato AS TEXT), NULL, CAST(a.tipo AS TEXT), NULL, mail.des_tipo_indirizzo, mail.nota, CAST(iif(a.tipo = 'S', a.id_sogg, a.id_qel) AS TEXT)
  FROM anasog a CROSS JOIN kind
  LEFT JOIN indirizzi_mail_rubr mail ON a.tipo = 'S' AND tipo_dato = '3email'
    AND mail.id_sogg = a.id_sogg AND mail.id_qel IS a.id_qel AND mail.id_az_mrv = a.id_az_mrv
  WHERE a.tipo IN ('S', 'P', 'U') AND (tipo_dato = '0nome' OR dato <> '');

-- The rows of the documents with article, colour and colour variant: one for each row of documenti_r.
CREATE VIEW vsg_doc_r AS
  SELECT dr.id_rigo_app, dr.id_testa_app, dr.id_rigo_mrv, dr.id_rigo_erp, dr.id_testa_mrv, dr.id_colore, dr.cod_um, dr.qta, dr.cod_um2, dr.qt2,
    dr.unitario, dr.p1, dr.p2, dr.p3, dr.p4, dr.p5, dr.p6, CAST(ifnull(dr.note, '') AS TEXT) AS note, dr.id_iva, dr.dt_consegna,
    CAST(ifnull(dr.des_artsos, '') AS TEXT) AS des_artsos, dr.cod_dep, dr.id_dep, dr.cod_dep_coll, dr.id_dep_coll, dr.cod_conf, dr.qta_base,
    dr.tp_movimento, dr.tp_prezzo, dr.tipo_r, art.id_articolo, art.id_az_mrv, art.descr_art, dr.cod_art, art.cod_tp_taglia, art.sn_colore,
    art.visibile_sn, art.cod_iva, art.tp_qta, col.des_colore, col.cod_colore, dr.st_eva,
    (SELECT ac.var_col FROM art_colori ac
      WHERE ac.id_az_mrv = art.id_az_mrv AND ac.id_articolo = dr.id_articolo AND ac.id_colore = dr.id_colore LIMIT 1) AS var_col
  FROM documenti_r dr
  LEFT JOIN documenti doc ON doc.id_app = dr.id_testa_app
  LEFT JOIN articoli art ON art.id_az_mrv = doc.id_ditta AND art.id_articolo = dr.id_articolo
  LEFT JOIN colori col ON col.id_az_mrv = art.id_az_mrv AND col.id_colore = dr.id_colore;

-- The rows of the documents, once for each of their sizes.
CREATE VIEW vsg_doc_r_tg AS
  SELECT dr.id_rigo_app, dr.id_testa_app, dr.id_rigo_mrv, dr.id_rigo_erp, dr.id_testa_mrv, dr.id_colore, dr.cod_um, dr.qta, dr.cod_um2, dr.qt2,
    dr.unitario, dr.p1, dr.p2, dr.p3, dr.p4, dr.p5, dr.p6, CAST(ifnull(dr.note, '') AS TEXT) AS note, dr.id_iva, dr.dt_consegna,
    CAST(ifnull(dr.des_artsos, '') AS TEXT) AS des_artsos, dr.cod_dep, dr.id_dep, dr.cod_dep_coll, dr.id_dep_coll, dr.cod_conf, dr.qta_base,
    dr.tp_movimento, dr.tp_prezzo, dr.tipo_r, art.id_articolo, art.id_az_mrv, art.descr_art, dr.cod_art, art.cod_tp_taglia, art.sn_colore,
    art.visibile_sn, art.cod_iva, art.tp_qta, col.des_colore, col.cod_colore, dr.st_eva, tg.id_r_tg_app, tg.id_taglia, tg.qta AS qta_taglia
  FROM documenti_r dr
  LEFT JOIN documenti doc ON doc.id_app = dr.id_testa_app
  LEFT JOIN articoli art ON art.id_az_mrv = doc.id_ditta AND art.id_articolo = dr.id_articolo
  LEFT JOIN colori col ON col.id_az_mrv = art.id_az_mrv AND col.id_colore = dr.id_colore
  LEFT JOIN documenti_r_tg tg ON tg.id_rigo_app = dr.id_rigo_app;

-- The documents with their customer or prospect, whether they have to be sent, and their mails that wait or failed.
CREATE VIEW vsg_documenti AS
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
    d.tp_firma, d.cod_stato
  FROM documenti d
  LEFT JOIN anasog s ON ifnull(d.id_prosp, 0) = 0
    AND s.tipo IN ('P', 'S') AND s.id_az_mrv = d.id_ditta AND s.id_sogg = nullif(d.id_sogg, '')
  LEFT JOIN anasog p ON ifnull(d.id_sogg, '') IN ('', '0')
    AND p.tipo IN ('P', 'S') AND p.id_az_mrv = d.id_ditta AND p.id_qel = nullif(d.id_prosp, 0);

-- The documents of the company's ERP, under short names.
CREATE VIEW vsg_documenti_erp AS
  SELECT d.id_ditta AS id_az_mrv, d.id_doc_erp AS iddoc, d.id_app, CAST('e' AS TEXT) AS ori, d.nr_doc_erp AS ndoc, d.suff, d.cod_doc AS cod,
    CAST('' AS TEXT) AS des, d.dt_ord AS dtd, d.dt_cons AS dtc, d.ese_doc_erp AS ese,
    (SELECT s.rag_soc_1 FROM anasog s WHERE s.tipo = 'S' AND s.id_az_mrv = d.id_ditta AND s.id_sogg = d.id_sogg) AS sog,
    (SELECT p.rag_soc_1 FROM anasog p WHERE p.tipo = 'P' AND p.id_az_mrv = d.id_ditta AND p.id_qel = d.id_prosp) AS prp,
    (SELECT s.cod_sog FROM anasog s WHERE s.tipo = 'S' AND s.id_az_mrv = d.id_ditta AND s.id_sogg = d.id_sogg) AS cds,
    d.cod_pag AS pag, CAST('' AS TEXT) AS ed, d.id_sogg AS ids, d.id_prosp AS idp, d.tot_imp AS imp, d.tot_iva, d.st_eva AS se, d.cod_div AS div,
    d.whenlog AS dt_sync, d.des_pag, CAST('S' AS TEXT) AS elaborato, d.tp_firma, d.cod_stato
  FROM documenti d WHERE d.id_doc_erp <> '';

-- The transitions between workflow steps, with the step that each leads to.
CREATE VIEW vsg_wf_link_righe AS
  SELECT l.id_wf_link, l.id_wf_r_from, l.id_wf_r_to, l.titolo AS titolo_link, l.descrizione AS descr_link, r.id_workflow_t AS id_wf_t,
    r.titolo AS titolo_r, r.note AS note_r, r.offline
  FROM workflow_link l LEFT JOIN workflow_r r ON r.id_workflow_r = l.id_wf_r_to;
